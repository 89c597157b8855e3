/*
 * Pins down the rules behind the option lists, the thread search and the elapsed-time display. The
 * tests call plain functions with small hand-made data and need neither a rendered page nor a
 * filled store.
 */
import { expect, test } from 'vitest';
import { elapsedTime } from './AnswerProgress';
import { projectOptionsFor, qaEnvironmentOptionsFor } from './dataTargets';
import { emptyThread, filterQaThreads } from './questionThreads';

test('a tenant is offered to its project alone, and what was chosen stays on the list', () => {
  // The target is not connected and its environment is still expected below: being listed is
  // enough for an offer.
  const targets = [{ projectKey: 'qtm', environment: 'nebrin-production' as const, connected: false }];
  const base = ['dev', 'test', 'staging', 'production'];
  expect(qaEnvironmentOptionsFor('qtm', targets, 'dev')).toEqual([...base, 'nebrin-production']);
  expect(qaEnvironmentOptionsFor('pelorin', targets, null)).toEqual(base);
  // Without a project key no tenant matches, but the chosen one is appended so that the select can
  // show its value.
  expect(qaEnvironmentOptionsFor(null, [], 'nebrin-production')).toEqual([...base, 'nebrin-production']);
});

test('every project is offered once, whichever way it is written', () => {
  // The first key differs from the team's name in its spacing and must still merge with it into
  // one option.
  const settings = { teamName: 'qtm', teamRepos: { 'QTM  新VALMO ': 'a/b', 社内ツール: 'a/c' } };
  const teams = [
    { id: 'qtm', name: 'QTM 新VALMO' },
    { id: 'kiosk-lab', name: '店頭キオスク' },
  ];
  // The chosen project comes first, and labels are taken from the teams where one matches.
  expect(projectOptionsFor('kiosk-lab', settings, teams)).toEqual([
    { name: 'kiosk-lab', label: '店頭キオスク' },
    { name: 'qtm', label: 'QTM 新VALMO' },
    { name: '社内ツール', label: '社内ツール' },
    ...['モルヴァ 新VALMO', 'TavinHR', 'PelorinTeam', 'FendralTeam'].map((name) => ({ name, label: name })),
  ]);
});

test('threads are found by what they are about', () => {
  // The id comes after the spread so that it replaces the one from emptyThread.
  const thread = (id: string, target: object) => ({
    ...emptyThread({ teamName: null, repoSlug: null, environment: null, ...target }),
    id,
  });
  const threads = [
    thread('a', { environment: 'production' }),
    thread('b', { environment: 'nebrin-production', teamName: 'QTM 新VALMO' }),
    thread('c', { repoSlug: 'tavinlab/pelorin' }),
  ];
  const found = (query: string) => filterQaThreads(threads, query).map(({ id }) => id);
  // "本番" finds both production threads, so labels are searched and not just ids. Blank queries,
  // full-width space included, list everything, and "null" must not match fields that are empty.
  expect([found(' 本番 '), found('valmo'), found('Pelorin'), found('　'), found('null')]).toEqual([
    ['a', 'b'],
    ['b'],
    ['c'],
    ['a', 'b', 'c'],
    [],
  ]);
});

test.each([
  [-5, '0:00'],
  [65.4, '1:05'],
  [3600, '60:00'],
])('%s seconds read %s', (seconds, text) => {
  // Negative spans stop at zero, fractions are cut, so 65.4 seconds read 1:05, and minutes run
  // past 59 without an hour part.
  expect(elapsedTime(0, seconds * 1000)).toBe(text);
});
