import { appendFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestProfile } from '../../practice/testProfile';
import { parseClaudeUsage, readClaudeUsage } from './claudeUsage';

const { folder, installProgram, moveHome } = await startTestProfile();
const home = await moveHome();

const nothing = { sessionPercent: null, sessionResets: null, weekPercent: null, weekResets: null };

test.each([
  ['', null],
  ['Invalid API key', null],
  ['current session: 42% used', null],
  ['Current session: 42% used\nmore', { ...nothing, sessionPercent: 42 }],
  [
    'Current week (all models):\n  7%  used · resets Jan 12 at 9am (Asia/Tokyo)  \r\nCurrent week (Opus): 99% used',
    { ...nothing, weekPercent: 7, weekResets: 'Jan 12 at 9am (Asia/Tokyo)' },
  ],
])('"%s" tells %o', (output, usage) => {
  expect(parseClaudeUsage(output)).toEqual(usage);
});

test('the tool is found through the login shell and asked for the usage, whatever its exit status', async () => {
  await installProgram('claude', '[ "$*" = "-p /usage" ] && echo "Current session: 3% used · resets 7pm"; exit 1');
  expect(await readClaudeUsage()).toEqual({ ...nothing, sessionPercent: 3, sessionResets: '7pm' });
});

test('a program that the profile leaves running does not keep the answer back', async () => {
  await installProgram('claude', 'echo "Current session: 5% used"');
  await appendFile(join(home, '.profile'), 'sleep 4 &\n');
  await appendFile(join(home, '.zprofile'), 'sleep 4 &\n');
  expect(await readClaudeUsage(3000)).toMatchObject({ sessionPercent: 5 });
});

test('a tool that hangs is ended with all that it started', async () => {
  await installProgram('claude', `sleep 1 && touch '${folder}/outlived'`);
  await expect(readClaudeUsage(200)).rejects.toThrow('claudeの実行がタイムアウトしました');
  await installProgram('claude', `sleep 1; cat '${folder}/outlived' || echo "Current session: 0% used"`);
  expect(await readClaudeUsage()).toMatchObject({ sessionPercent: 0 });
});
