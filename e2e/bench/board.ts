/*
 * Measures how fast the big board draws, refreshes, takes typing and follows a dragged card, and
 * exports the figures as one list. Building that list runs nothing: each measure is a closure that
 * hands its body to onBigBoard once it is called. Figures made through inEachView exist once per
 * view and carry the view's name, while the two drag figures pass no view. The functions that
 * count frames run inside the page, so they can use nothing but their argument and the page's
 * globals.
 */
import { type BigBoard, callInPage, onBigBoard, type ViewName, type Watched } from './bigBoard';
import { type Figure, type Measurement, median } from './measurement';

const VIEWS: readonly ViewName[] = ['ボード', 'リスト'];
const CHANGED = 10;
const ROUNDS = 7;

/**
 * The median keeps one slow round from deciding the figure. Without an extra note, the filter also
 * drops the separator.
 */
const figure = (values: readonly number[], note?: string): Figure => ({
  value: median(values),
  note: [`median of ${values.map((value) => value.toFixed(0)).join(', ')}`, note].filter(Boolean).join('; '),
});

/**
 * Each round ends before the next begins, so rounds never compete with each other.
 */
async function repeat(rounds: number, measure: () => Promise<number>): Promise<number[]> {
  const values: number[] = [];
  for (let round = 0; round < rounds; round++) values.push(await measure());
  return values;
}

const inEachView = (name: string, limit: number, unit: string, measure: (board: BigBoard) => Promise<Figure>) =>
  VIEWS.map(
    (view): Measurement => ({ name: `${name} (${view})`, limit, unit, measure: () => onBigBoard(measure, view) }),
  );

/** All on 2,000 open tickets, at 2560 × 1440. */
export const board: readonly Measurement[] = [
  ...inEachView('From the first reply to the drawn board', 300, ' ms', async ({ restart }) =>
    figure(await repeat(ROUNDS, restart)),
  ),

  ...inEachView('From a reply with ten changed tickets to the drawn board', 50, ' ms', async (big) =>
    figure(
      await repeat(ROUNDS, async () => {
        // Tickets are moved anew in each round, since a second refresh would otherwise have
        // nothing to draw.
        big.moveTickets(CHANGED);
        const time = await big.refresh();
        // The time is already taken here, so this pause for the page to settle does not count.
        await big.page.waitForTimeout(1000);
        return time;
      }),
    ),
  ),

  ...inEachView('Components drawn by a refresh that brings nothing new', 0, '', async ({ page, refresh }) => {
    await refresh();
    return { value: await page.evaluate(() => (globalThis as unknown as Watched).rendered) };
  }),

  ...inEachView('Longest time for which typing in the filter blocks the page', 50, ' ms', async (big) => {
    const { page } = big;
    await page.getByRole('textbox', { name: 'ボードを検索' }).click();
    await page.evaluate(() => {
      const tasks: number[] = [];
      new PerformanceObserver((list) => {
        for (const { duration } of list.getEntries()) tasks.push(duration);
      }).observe({ type: 'longtask' });
      // The array goes on globalThis because a later evaluate reads what the observer has pushed
      // by then.
      Object.assign(globalThis, { tasks });
    });
    big.moveTickets(CHANGED);
    // Not awaited yet: the refresh is under way while the text goes in, so both compete for the
    // page.
    const refreshed = big.refresh();
    for (const text of ['受', '注', '一', '覧']) {
      await page.keyboard.insertText(text);
      await page.waitForTimeout(120);
    }
    await refreshed;
    for (let key = 0; key < 4; key++) await page.keyboard.press('Backspace', { delay: 120 });
    await page.waitForTimeout(1000);
    const tasks = await page.evaluate(() => (globalThis as unknown as { tasks: number[] }).tasks);
    // The leading 0 covers an empty list, for which Math.max would give -Infinity.
    return { value: Math.max(0, ...tasks), note: 'only what takes longer than 50 ms is seen at all' };
  }),

  {
    name: 'Frames until a dropped card stands in its new column',
    limit: 1,
    unit: '',
    measure: () => onBigBoard(dropCard),
  },
  {
    name: 'Frame rate of an empty page, beside that while a card is dragged',
    limit: 1.25,
    unit: '×',
    measure: () => onBigBoard(dragCard),
  },
];

/** Presses on the first card of the first column and carries it over the second one. */
async function pickUpCard({ page }: BigBoard): Promise<{ identifier: string; target: string }> {
  // The button is still down on return, so each caller has to release it.
  const [from, to] = [page.locator('.board-column').nth(0), page.locator('.board-column').nth(1)];
  const card = from.locator('[data-issue]').first();
  const [start, end] = [await card.boundingBox(), await to.boundingBox()];
  if (!start || !end) throw new Error('The board shows no two columns');
  await page.mouse.move(start.x + 40, start.y + 40);
  await page.mouse.down();
  await page.mouse.move(end.x + 60, end.y + 200, { steps: 5 });
  await page.waitForTimeout(300);
  return {
    identifier: (await card.getAttribute('data-issue')) ?? '',
    target: (await to.getAttribute('aria-label')) ?? '',
  };
}

async function dropCard(big: BigBoard): Promise<Figure> {
  const { page } = big;
  const values = await repeat(5, async () => {
    const { identifier, target } = await pickUpCard(big);
    // Awaiting this here would never end: it resolves only after the release below.
    const frames = callInPage(page, framesUntilThere, `[aria-label="${target}"] [data-issue="${identifier}"]`);
    // The page listens before the button is let go.
    await page.waitForTimeout(100);
    await page.mouse.up();
    const count = await frames;
    await page.waitForTimeout(1000);
    return count;
  });
  // One late drop is enough to fail: counts of 1, 1, 2, 1, 1 give 2, over the limit of 1.
  return { value: Math.max(...values), note: `the most of ${values.join(', ')}` };
}

/** Runs in the page: counts the frames from the release of the button to the one that has the element. */
function framesUntilThere(selector: string): Promise<number> {
  return new Promise((resolve) => {
    const look = (frame: number) => {
      if (document.querySelector(selector)) resolve(frame);
      else requestAnimationFrame(() => look(frame + 1));
    };
    // The first look comes in the first frame after the release, so a card already there counts as
    // 1.
    addEventListener('pointerup', () => requestAnimationFrame(() => look(1)), { once: true });
  });
}

async function dragCard(big: BigBoard): Promise<Figure> {
  const { page } = big;
  const rateWhileMoving = async () => {
    const rate = callInPage(page, frameRate, 2000);
    const end = Date.now() + 2000;
    for (let step = 0; Date.now() < end; step++) {
      // Sweeps to the right in a wave and starts again at the left: step 105 gives x = 2185, step
      // 106 gives 402.
      await page.mouse.move(400 + ((step * 17) % 1800), 500 + 200 * Math.sin(step / 9));
    }
    return rate;
  };
  await pickUpCard(big);
  const dragging = await rateWhileMoving();
  await page.mouse.up();
  // Has to follow the dragging rate, as it removes the board; the same mouse path then runs over
  // nothing.
  await page.evaluate(() => document.body.replaceChildren());
  const empty = await rateWhileMoving();
  // Above 1 means dragging costs frames: 60 empty and 48 dragging give 1.25, just within the
  // limit.
  return { value: empty / dragging, note: `${empty.toFixed(0)} and ${dragging.toFixed(0)} frames a second` };
}

/** Runs in the page. */
function frameRate(duration: number): Promise<number> {
  return new Promise((resolve) => {
    const started = performance.now();
    let frames = 0;
    const count = () => {
      frames += 1;
      // Divides by the time really passed, as the last frame lands after the duration: 121 frames
      // in 2016 ms give about 60.
      const passed = performance.now() - started;
      if (passed < duration) requestAnimationFrame(count);
      else resolve((frames * 1000) / passed);
    };
    requestAnimationFrame(count);
  });
}
