/**
 * Where avatars find the pictures of the board's members. The board puts its own look-up here, because
 * it imports the shell and not the other way round.
 */
export const memberPictures: { find(memberId: string): string | undefined } = { find: () => undefined };
