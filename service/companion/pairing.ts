import { randomBytes } from 'node:crypto';
import type { Server } from 'node:http';
import { networkInterfaces } from 'node:os';
import { setTimeout as delay } from 'node:timers/promises';
import type { MobilePairing } from '#shared/companion/pairing';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { PROJECT_REPOSITORIES, projectKeyFor, qaRepoFor } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import { createChain } from '#shared/lib/async';
import { Failure } from '#shared/lib/failure';
import { readWorkflow } from '../board';
import { loadApiKey, loadGhToken, loadSettings } from '../core';
import { createApiToken, revokeDevice, SETUP_INCOMPLETE } from './devices';
import { close, listen } from './http';
import { selectPairingAddress } from './pairingAddress';
import {
  createMobilePairingCode,
  drawPairingQr,
  encryptMobilePairingPayload,
  type MobilePairingCredentials,
  type MobilePairingInvitation,
  PAIRING_KEY_BYTES,
  REPO_PATTERN,
} from './pairingFormats';
import { createPairingServer } from './pairingServer';
import { mobileCompanionCredentials } from './runtime';

const MOBILE_PAIRING_LIFETIME_SECONDS = 300;
/** So long the server stays after a phone took its credentials. */
const FAREWELL_MS = 100;
const QUIT_CANCEL_TIMEOUT_MS = 2000;

/** A phone's token that exists already, and what offers it. */
interface ActivePairing {
  apiKey: string;
  tokenId: string;
  server?: Server;
  timer?: NodeJS.Timeout;
  /** A phone has it: from here on it is a paired device. */
  claimed: boolean;
}

let activePairing: ActivePairing | null = null;
const inOrder = createChain();

/** A token that nobody took must not stay valid. People can revoke in the list what this could not. */
async function revokeUnclaimedToken({ apiKey, tokenId }: ActivePairing): Promise<void> {
  await revokeDevice(apiKey, tokenId).catch((error) =>
    console.warn(
      `[mobilePairing] 受け取られなかった端末用トークン(${tokenId})を失効できませんでした: ${error.message || '不明なエラー'}`,
    ),
  );
}

/** Emptied before any waiting, so that no token is revoked twice. */
async function stopActivePairing(): Promise<void> {
  const pairing = activePairing;
  activePairing = null;
  if (!pairing) return;
  clearTimeout(pairing.timer);
  await Promise.all([pairing.server && close(pairing.server), pairing.claimed || revokeUnclaimedToken(pairing)]);
}

async function stopIfActive(pairing: ActivePairing): Promise<void> {
  if (activePairing === pairing) await stopActivePairing();
}

function mobileTokenLabel(userName: string, now: Date): string {
  const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()].map((part) => String(part).padStart(2, '0'));
  return `mobile:${day.join('-')} ${userName}`;
}

/** The name that the ticket server gives the project, or the one in the settings. */
async function projectNameOf(token: string, projectKey: string, fallback: string): Promise<string> {
  const workflow = await readWorkflow(token, projectKey).catch(() => null);
  return workflow?.name?.trim() || fallback;
}

function standaloneTeamRepos(settings: AppSettings): Record<string, string> {
  const current = qaRepoFor(settings, settings.teamName);
  const repositories = {
    ...settings.teamRepos,
    ...PROJECT_REPOSITORIES,
    ...(current && { [settings.teamName]: current }),
  };
  return Object.fromEntries(Object.entries(repositories).filter(([, repository]) => REPO_PATTERN.test(repository)));
}

/** Has the credentials wait in the local network, sealed, for whoever reads the invitation. */
async function invite(
  pairing: ActivePairing,
  address: string,
  credentials: MobilePairingCredentials,
  onClaimed: () => void,
): Promise<MobilePairingInvitation> {
  const key = randomBytes(PAIRING_KEY_BYTES);
  const sessionId = randomBytes(16).toString('hex');
  const path = `/pair/${sessionId}`;
  const envelope = encryptMobilePairingPayload(credentials, key);
  const expiresAt = Math.floor(Date.now() / 1000) + MOBILE_PAIRING_LIFETIME_SECONDS;
  const server = createPairingServer({
    path,
    expiresAt,
    envelope,
    onTaken() {
      if (activePairing !== pairing) return;
      pairing.claimed = true;
      onClaimed();
      setTimeout(() => stopIfActive(pairing), FAREWELL_MS);
    },
  });
  pairing.server = server;
  pairing.timer = setTimeout(() => stopIfActive(pairing), MOBILE_PAIRING_LIFETIME_SECONDS * 1000).unref();
  const port = await listen(server, 0).catch((cause) => {
    throw new Failure('端末連携ポートを開始できませんでした', { cause });
  });
  return {
    kind: 'quillmark-mobile-invitation',
    version: 1,
    endpoint: `http://${address}:${port}${path}`,
    sessionId,
    secret: key.toString('base64url'),
    expiresAt,
  };
}

async function createPairingNow(onClaimed: () => void): Promise<MobilePairing> {
  await stopActivePairing();
  const [apiKey, settings, githubToken] = await Promise.all([loadApiKey(), loadSettings(), loadGhToken()]);
  if (!apiKey || !settings) throw new Failure(SETUP_INCOMPLETE);
  const address = selectPairingAddress(networkInterfaces());
  if (!address) throw new Failure('Wi-Fiまたは社内LANへ接続してから、もう一度お試しください');
  const { userName, teamName, fixedMonthlyCosts } = settings;
  const projectKey = projectKeyFor(teamName);
  const projectName = await projectNameOf(apiKey, projectKey, teamName);
  const standalone = githubToken ? { githubToken, teamRepos: standaloneTeamRepos(settings) } : undefined;

  const minted = await createApiToken(apiKey, { kind: 'mobile', label: mobileTokenLabel(userName, new Date()) });
  const tokenId = minted.id;
  const pairing: ActivePairing = { apiKey, tokenId, claimed: false };
  activePairing = pairing;
  try {
    const credentials: MobilePairingCredentials = {
      kind: 'tavin-corvel-mobile-credentials',
      version: 2,
      apiBaseUrl: PLATFORM_ORIGIN,
      apiToken: minted.token,
      tokenId,
      userName,
      projectKey,
      projectName,
      fixedMonthlyCosts,
      companion: await mobileCompanionCredentials(address, apiKey, tokenId),
      standalone,
    };
    const invitation = await invite(pairing, address, credentials, onClaimed);
    const qrDataUrl = await drawPairingQr(createMobilePairingCode(invitation));
    const { expiresAt } = invitation;
    return { qrDataUrl, expiresAt, userName, projectKey, projectName, standaloneEnabled: !!standalone, tokenId };
  } catch (error) {
    await stopIfActive(pairing);
    throw error;
  }
}

/** Offers a phone its credentials in a QR code. One offer stands at a time: a new one ends the one before. */
export const createMobilePairing = (onClaimed: () => void): Promise<MobilePairing> =>
  inOrder(() => createPairingNow(onClaimed));

export const cancelMobilePairing = (): Promise<void> => inOrder(stopActivePairing);

/** Takes back an offer that still stands, but keeps nobody waiting whose network is gone. */
export const cancelMobilePairingBeforeQuit = (timeout = QUIT_CANCEL_TIMEOUT_MS): Promise<void> =>
  Promise.race([cancelMobilePairing(), delay(timeout)]);
