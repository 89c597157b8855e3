import { findCompanionDevice, issueDeviceCompanionToken, loadApiKey } from '../core';
import { type CompanionServer, startMobileCompanionServer } from './companionServer';
import { listApiTokens } from './devices';
import { MOBILE_COMPANION_ROUTES } from './routes';

/**
 * A phone may ask while the login under which it was paired is the stored one, and while the ticket server
 * still knows the phone's token. Nothing of this is kept: a removed phone is out with its next request.
 */
async function authorize(token: string): Promise<string | null> {
  const owner = await loadApiKey();
  const deviceId = owner && (await findCompanionDevice(owner, token));
  if (!deviceId) return null;
  const device = (await listApiTokens(owner)).find(({ id, kind }) => id === deviceId && kind === 'mobile');
  if (!device || device.revokedAt !== null) return null;
  if (device.expiresAt !== null && !(Date.parse(device.expiresAt) > Date.now())) return null;
  const isStillPaired = (await loadApiKey()) === owner && (await findCompanionDevice(owner, token)) === deviceId;
  return isStillPaired ? owner : null;
}

let active: Promise<CompanionServer> | null = null;

/** The one server for phones, started when it is not there yet. */
export function ensureMobileCompanionRuntime(): Promise<CompanionServer> {
  if (active) return active;
  const starting = startMobileCompanionServer({ authorize, routes: MOBILE_COMPANION_ROUTES });
  active = starting;
  starting.catch(() => {
    if (active === starting) active = null;
  });
  return starting;
}

export async function stopMobileCompanionRuntime(): Promise<void> {
  const stopping = active;
  active = null;
  const server = await stopping?.catch(() => null);
  await server?.close();
}

/** How a phone reaches this console over the local network. */
export async function mobileCompanionCredentials(address: string, owner: string, deviceId: string) {
  const { port } = await ensureMobileCompanionRuntime();
  return { endpoint: `http://${address}:${port}/v1`, token: await issueDeviceCompanionToken(owner, deviceId) };
}
