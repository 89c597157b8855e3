/*
 * Runs the profile handlers against the practice platform, with small scripts named zenity playing
 * the file dialog. The tests share one profile and build on each other: the first needs that
 * nobody is logged in, the second logs in, the third goes on with that login, and the last one
 * changes it.
 */
import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { call, startTestProfile } from '../../practice/testProfile';
import { registerProfileHandlers } from './profile';
import { saveApiKey } from './tokens';

const { folder, practice, installProgram } = await startTestProfile();
registerProfileHandlers();
const tokenOf = (loginId: string) => practice.logins.find((login) => login.loginId === loginId)?.token ?? '';

const picture = join(folder, 'picture.png');
await writeFile(
  picture,
  await sharp({ create: { width: 300, height: 200, channels: 3, background: '#336699' } })
    .png()
    .toBuffer(),
);

test('without a login nothing is sent, and a bad name is told first', async () => {
  expect(await call('profile:get')).toEqual({ ok: false, error: 'ログインしてください' });
  // 31 characters are one too many. The error is about the name although nobody is logged in,
  // which shows that the input is checked before the token.
  expect(await call('profile:name', { displayName: 'あ'.repeat(31) })).toEqual({
    ok: false,
    error: '名前は1〜30文字で入力してください',
  });
  expect(practice.requests).toEqual([]);
});

test('the name changes on the server, trimmed', async () => {
  await saveApiKey(tokenOf('sagiri'));
  // The trailing blank is a full-width one (U+3000), which has to go as well.
  expect(await call('profile:name', { displayName: ' さぎり　' })).toMatchObject({
    ok: true,
    data: { displayName: 'さぎり' },
  });
  expect(await call('profile:get')).toMatchObject({ ok: true, data: { displayName: 'さぎり' } });
});

test('a chosen picture is uploaded, a cancelled choice changes nothing', async () => {
  const { data: before } = await call('profile:get');
  // Exit code 1 without output plays a cancelled dialog; the answer is then the unchanged profile.
  await installProgram('zenity', 'exit 1');
  expect(await call('profile:chooseAvatar')).toEqual({ ok: true, data: before });
  await installProgram('zenity', `echo '${picture}'`);
  const chosen = await call('profile:chooseAvatar');
  expect(chosen).toMatchObject({ ok: true });
  expect(chosen.data).not.toEqual(before);
  expect(await call('profile:removeAvatar')).toMatchObject({ ok: true, data: { avatarVersion: null } });
});

test('a picture chosen under one login never becomes another person’s', async () => {
  const opened = join(folder, 'opened');
  const answered = join(folder, 'answered');
  // This dialog reports that it is open by creating one file and holds its answer until another
  // exists. So the change of login surely falls between the reading of the first token and the
  // choice of the picture, without any guess at timing.
  await installProgram(
    'zenity',
    `touch '${opened}'; while [ ! -e '${answered}' ]; do sleep 0.02; done; echo '${picture}'`,
  );
  const choosing = call('profile:chooseAvatar');
  await expect.poll(() => existsSync(opened)).toBe(true);
  // The upload must not go out under the first token, nor under this one.
  await saveApiKey(tokenOf('kuroda'));
  await writeFile(answered, '');
  expect(await choosing).toEqual({ ok: false, error: 'アカウントが変更されました。選び直してください' });
});
