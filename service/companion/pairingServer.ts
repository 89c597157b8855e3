import { createServer, type Server } from 'node:http';
import { isSameSecret } from '../core';
import { json } from './http';
import type { MobilePairingEnvelope } from './pairingFormats';

interface PairingOffer {
  path: string;
  /** In seconds since 1970. */
  expiresAt: number;
  envelope: MobilePairingEnvelope;
  /** Called once a phone has the whole envelope. */
  onTaken(): void;
}

/** Hands out one envelope, once. A phone whose download broke off may try again. */
export function createPairingServer({ path, expiresAt, envelope, onTaken }: PairingOffer): Server {
  let isServed = false;
  return createServer((request, response) => {
    if (request.method !== 'GET' || !isSameSecret(request.url ?? '', path)) {
      json(response, 404, { error: 'not_found' });
    } else if (Date.now() >= expiresAt * 1000) {
      json(response, 410, { error: 'expired' });
    } else if (isServed) {
      json(response, 410, { error: 'already_claimed' });
    } else {
      isServed = true;
      response.once('close', () => {
        // A response counts as finished also when its connection broke off.
        if (response.writableFinished && !request.socket.errored) onTaken();
        else isServed = false;
      });
      json(response, 200, envelope);
    }
  });
}
