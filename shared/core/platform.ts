import { z } from '../lib/schema';
import { site } from '../site';

export const PLATFORM_HOST = site.PLATFORM_HOST;
/** The ticket server, the platform's services, stored files and ticket pages all lie under this origin. */
export const PLATFORM_ORIGIN = `https://${PLATFORM_HOST}`;

export const isPlatformFileUrl = (url: string): boolean => url.startsWith(`${PLATFORM_ORIGIN}/files/`);

const uuid = z.uuid();

/** The address of a member's picture, or null when the member has none. */
export function avatarUrl(memberId: string, avatarVersion: string | null | undefined): string | null {
  const known = uuid.safeParse(memberId).success && uuid.safeParse(avatarVersion).success;
  return known ? `${PLATFORM_ORIGIN}/files/avatars/${memberId}/${avatarVersion}.png` : null;
}
