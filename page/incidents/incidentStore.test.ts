/*
 * Checks the life of one incident in the store, from a typed report through the investigation to a
 * single ticket, against a practice page whose requests can be refused, held or lose their
 * answers. The store is one object for the whole module, so before each test the storage is
 * cleared and the state loaded from it again. The same reload halfway through a test stands for a
 * console that was closed and opened.
 */
import { beforeEach, expect, test } from 'vitest';
import { startTestPage } from '../../practice/testPage';
import { hurriedClock } from '../../practice/testProfile';
import { registerIncidentHandlers } from '../../service/incidents';

/**
 * The page and the handlers come before the dynamic imports, because the store reads its storage
 * and subscribes to progress while its module loads.
 */
const { practice, stored } = await startTestPage({ now: hurriedClock() });
registerIncidentHandlers();
const { storedIncident, useIncidentStore } = await import('./incidentStore');
const { fallbackIncidentTitle } = await import('./incidentTicket');

const incident = useIncidentStore.getState;
/** What a console that starts now knows of the incident. */
const startAgain = () => useIncidentStore.setState({ error: null, ...storedIncident() });
const issued = () => practice.requests.filter(({ method, url }) => method === 'POST' && url.endsWith('/tickets'));
const report = '\n受注を確定できない\n朝から';

beforeEach(() => {
  // Cleared first, or startAgain would bring back the incident of the test before. The reload
  // leaves `busy` alone, so a test has to await its investigations.
  stored.clear();
  startAgain();
  incident().setInput({ report });
});

test('what was found becomes one ticket of the project that was investigated, also after a new start', async () => {
  // The first call sets `busy` before its first await, so the second returns at isLocked and
  // PelorinTeam stays.
  await Promise.all([incident().investigate('PelorinTeam'), incident().investigate('qtm')]);
  expect(incident()).toMatchObject({ busy: false, error: null, investigated: { teamName: 'PelorinTeam' } });
  expect(incident().input.severity).toBe('P0');
  expect(incident().draft.body).toMatch(
    /^## 障害内容\n受注を確定できない\n朝から\n\n## 調査結果と対応方法\n_.*コードのみ/,
  );
  incident().setInput({ teamName: 'qtm' });
  incident().setDraft({ title: ' ' });
  await incident().createTicket();
  expect(incident().createError).toBe('チケットの題名を入力してください');
  incident().setDraft({ title: '自分の題名' });

  startAgain();
  expect(incident().draft.title).toBe('自分の題名');
  const before = issued().length;
  await Promise.all([incident().createTicket(), incident().createTicket()]);
  expect(incident()).toMatchObject({ createError: null, created: { incidentStarted: true } });
  expect(issued()[before]).toMatchObject({ url: '/api/projects/pelorin/tickets' });
  // `created` was kept, so a new start still knows the ticket and this further call sends nothing.
  startAgain();
  await incident().createTicket();
  expect(issued().length - before).toBe(1);

  incident().reset();
  expect(incident()).toMatchObject({ created: null, answer: null, draft: { title: '', body: '' } });
  expect(incident().input).toMatchObject({ teamName: 'qtm', report: '', severity: 'P1' });
});

test('a failure keeps the report, and a ticket that may exist is not issued again unseen', async () => {
  practice.trouble({ match: '/api/qa/projects', reply: { status: 503, error: '混み合っています' } });
  await incident().investigate('PelorinTeam');
  expect(incident()).toMatchObject({ busy: false, error: '混み合っています', answer: null, input: { report } });

  // This one has to succeed: without `investigated`, createTicket would return before it sends
  // anything.
  await incident().investigate('PelorinTeam');
  practice.trouble({ match: /POST .*\/tickets$/, drop: 'answer' });
  await incident().createTicket();
  expect(incident()).toMatchObject({ creating: false, created: null });
  expect(incident().createError).toContain('作成できたか確認できません');

  const answer = practice.hold(/POST .*\/tickets$/);
  // Not awaited: `creating` is stored before the first await, and the new start turns it into an
  // uncertain ticket.
  const running = incident().createTicket();
  startAgain();
  expect(incident()).toMatchObject({ creating: false, createError: expect.stringContaining('確認できません') });
  answer();
  await running;
});

test('an error that the console has noticed joins what was typed, once, and waits for the incident at work', async () => {
  const found = { teamName: 'qtm', environment: 'production', report: 'エラーが出ています' } as const;
  expect([incident().takeReport(found), incident().takeReport(found)]).toEqual([true, true]);
  expect(incident().input).toMatchObject({ ...found, report: `${report}\n\n${found.report}` });
  const running = incident().investigate('qtm');
  expect(incident().takeReport({ ...found, report: '別のエラー' })).toBe(false);
  await running;
  await incident().createTicket();
  // An issued ticket ends the incident, so takeReport resets first and the old report does not
  // come along.
  expect(incident().takeReport(found)).toBe(true);
  expect(incident()).toMatchObject({ created: null, input: found });
});

test('without a proposal the ticket is called after the first line of the report', async () => {
  expect([report, ' \n', 'あ'.repeat(81)].map(fallbackIncidentTitle)).toEqual([
    '受注を確定できない',
    '障害対応',
    `${'あ'.repeat(80)}…`,
  ]);
});
