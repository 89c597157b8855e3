/*
 * Covers saving a GitHub token by hand and importing it from the command-line tool, with a shell
 * script in place of the tool and prepared replies in place of GitHub. The tests build on each
 * other: the first needs a profile without settings, and the second saves those that switch the
 * repository check on for the rest.
 */
import { expect, test } from 'vitest';
import { call, startTestProfile } from '../../practice/testProfile';
import { registerGhTokenHandlers } from './ghToken';
import { saveSettings } from './settings';
import { loadGhToken } from './tokens';

const { practice, installProgram } = await startTestProfile();
registerGhTokenHandlers();

/**
 * Lists its accounts on the error stream and exits with 1, so the import works only if output from
 * a failed run is read as well.
 */
const TWO_ACCOUNTS = `
case "$*" in
  "auth status")
    echo "  ✓ Logged in to github.com account first (keyring)" >&2
    echo "  X Logged in to github.com account second-one (keyring)" >&2
    exit 1 ;;
  "auth token --user first") echo gho_first ;;
  "auth token --user second-one") echo gho_second ;;
esac`;

/**
 * Prepares one reply for the next check of the repository; several calls are used up in the order
 * they were made.
 */
const repositoryAnswers = (status: number) =>
  practice.trouble({ match: 'GET /repos/tavinlab/pelorin', reply: { status }, body: '{}' });

test('without a project that has a repository any text is stored, trimmed', async () => {
  expect(await call('ghToken:save', '  ')).toEqual({ ok: false, error: 'トークンを入力してください' });
  expect(await call('ghToken:status')).toEqual({ saved: false });
  expect(await call('ghToken:save', ' anything ')).toEqual({ ok: true });
  expect(await loadGhToken()).toBe('anything');
  expect(await call('ghToken:status')).toEqual({ saved: true });
});

test('with a repository a token must be able to read it', async () => {
  // From here on the settings lead to a project with a repository, so tokens are really tried.
  await saveSettings({ version: 1, userName: '佐倉', themeId: 'light', onboardingCompleted: true });
  repositoryAnswers(401);
  expect(await call('ghToken:save', 'gho_old')).toEqual({ ok: false, error: 'トークンが無効です' });
  // The refused token must not have replaced the earlier one.
  expect(await loadGhToken()).toBe('anything');
  repositoryAnswers(200);
  expect(await call('ghToken:save', 'gho_new')).toEqual({ ok: true });
  expect(practice.requests.at(-1)?.headers.authorization).toBe('Bearer gho_new');
});

test('the import takes the first account of the tool whose token can read the repository', async () => {
  await installProgram('gh', TWO_ACCOUNTS);
  // The first account's token meets 404 and the second's 200, so the search has to go on after a
  // refusal and store the second.
  repositoryAnswers(404);
  repositoryAnswers(200);
  expect(await call('ghToken:importFromCli')).toEqual({ ok: true });
  expect(await loadGhToken()).toBe('gho_second');

  // With both accounts refused, the message comes from the last one tried, the 401, and the stored
  // token stays.
  repositoryAnswers(404);
  repositoryAnswers(401);
  expect(await call('ghToken:importFromCli')).toEqual({ ok: false, error: 'トークンが無効です' });
  expect(await loadGhToken()).toBe('gho_second');
});

// The first script prints text, so the run counts as answered; no account is found in it and the
// text is no token, which leads to the advice to log in. The second prints nothing, so running the
// tool itself is what fails.
test.each([
  ['a tool that nobody logged in to', 'echo "not logged in"; exit 1', /gh auth login/],
  ['a tool that fails without a word', 'exit 1', /^gh コマンドを実行できませんでした$/],
])('%s is told apart', async (_name, lines, text) => {
  await installProgram('gh', lines);
  expect(await call('ghToken:importFromCli')).toEqual({ ok: false, error: expect.stringMatching(text) });
});
