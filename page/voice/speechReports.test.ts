import { expect, onTestFinished, test, vi } from 'vitest';
import { settled } from './fixtures';
import { createSpeechReportQueue } from './speechReports';

/** Listens to everything that queues say. What is being said ends when the test says so. */
function createListener() {
  const heard: string[] = [];
  let end = () => {};
  let idle = Promise.resolve();
  // The queues of all tests share their turns.
  onTestFinished(() => end());
  const queue = () =>
    createSpeechReportQueue({
      waitUntilIdle: () => idle,
      stop: () => end(),
      speak: (text) => {
        heard.push(text);
        return new Promise((resolve, reject) => {
          end = text === 'broken' ? reject : resolve;
        });
      },
    });
  return {
    heard,
    queue,
    /** Ends what is heard now and waits until something else is. */
    async next() {
      const count = heard.length;
      end();
      await vi.waitFor(() => expect(heard.length).toBeGreaterThan(count));
    },
    /** Somebody else speaks until the function that this gives is called. */
    interrupt() {
      let quiet = () => {};
      idle = new Promise((resolve) => {
        quiet = resolve;
      });
      return quiet;
    },
  };
}

test('queues take turns, one report at a time, and a report that fails costs nobody a turn', async () => {
  const { heard, queue, next } = createListener();
  const [a, b] = [queue(), queue()];
  a.push(['broken', 'A2']);
  b.push(['B1', 'B2']);
  await settled();
  expect(heard).toEqual(['broken']);
  await next();
  await next();
  await next();
  expect(heard).toEqual(['broken', 'B1', 'A2', 'B2']);
});

test('a cleared queue falls silent at once, forgets what waited and speaks again', async () => {
  const { heard, queue } = createListener();
  const reports = queue();
  reports.push(['heard', 'forgotten']);
  await settled();
  reports.clear();
  reports.push(['later']);
  await settled();
  expect(heard).toEqual(['heard', 'later']);
});

test('a report waits while somebody else speaks, and is not told if it is cleared meanwhile', async () => {
  const { heard, queue, interrupt } = createListener();
  const [muted, patient] = [queue(), queue()];
  const quiet = interrupt();
  muted.push(['muted']);
  patient.push(['patient']);
  await settled();
  expect(heard).toEqual([]);
  muted.clear();
  quiet();
  await settled();
  expect(heard).toEqual(['patient']);
});
