/*
 * Checks how the stored login and the records of paired phones depend on each other, using real
 * files in a test profile. The tests share that profile, so each sets up the login or records it
 * relies on.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { expect, test } from 'vitest';
import { startTestProfile } from '../../practice/testProfile';
import { companionSession, findCompanionDevice, issueDeviceCompanionToken } from './companionDevices';
import { dataPath } from './files';
import { clearApiKey, loadApiKey, saveApiKey } from './tokens';

await startTestProfile();
const records = dataPath('mobile-companion-devices.json');

test('the login token is stored for the keychain’s owner only', async () => {
  await saveApiKey('secret-token');
  expect(await loadApiKey()).toBe('secret-token');
  // The file must not hold the token in readable form.
  expect((await readFile(dataPath('linear-api-key.bin'))).includes('secret-token')).toBe(false);
  await clearApiKey();
  expect(await loadApiKey()).toBeNull();
});

test('paired phones belong to the login they were paired under', async () => {
  await saveApiKey('owner');
  const phone = await issueDeviceCompanionToken('owner', 'phone');
  expect(await findCompanionDevice('owner', phone)).toBe('phone');
  expect(await findCompanionDevice('somebody else', phone)).toBeNull();
  // The records hold a hash only, so the token itself must not appear in the file.
  expect(await readFile(records, 'utf8')).not.toContain(phone);

  // Pairing the same phone again replaces its record, so the earlier token stops working at once.
  const again = await issueDeviceCompanionToken('owner', 'phone');
  expect(await findCompanionDevice('owner', phone)).toBeNull();

  // Saving the same login again keeps the phones; saving another one, below, drops them, even for
  // a lookup that still names the old owner.
  await saveApiKey('owner');
  expect(await findCompanionDevice('owner', again)).toBe('phone');
  await saveApiKey('next owner');
  expect(await findCompanionDevice('owner', again)).toBeNull();
});

test('phones that pair at the same moment all keep their record, also after a broken file', async () => {
  // An unreadable file counts as having no records and must not block new pairings.
  await writeFile(records, '{ torn');
  const names = ['a', 'b', 'c', 'd'];
  // Each call reads the list and writes it back. If they overlapped, the last writer would erase
  // the others' records.
  const tokens = await Promise.all(names.map((name) => issueDeviceCompanionToken('owner', name)));
  expect(await Promise.all(tokens.map((token) => findCompanionDevice('owner', token)))).toEqual(names);
});

test('a phone’s request loses the login as soon as another one takes its place', async () => {
  await saveApiKey('owner');
  await companionSession.run('owner', async () => {
    expect(await loadApiKey()).toBe('owner');
    await saveApiKey('next owner');
    // Inside the session the stored login no longer matches the one the request began with, so it
    // gets null and not the new owner's token. Outside, below, the new login is there.
    expect(await loadApiKey()).toBeNull();
  });
  expect(await loadApiKey()).toBe('next owner');
});
