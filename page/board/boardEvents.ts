import type { BoardIssue, BoardSnapshot } from '#shared/board/board';

/** A change of a ticket's state that the ticket server has confirmed. */
interface ConfirmedMove {
  /** The board before the change. */
  before: BoardSnapshot;
  issueId: string;
  stateId: string;
  /** The ticket after the change, when more than its state has changed. */
  changed?: BoardIssue;
}

function createEvent<Happened extends unknown[]>() {
  const listeners = new Set<(...happened: Happened) => void>();
  return {
    /** Gives the way to stop listening. */
    subscribe(listener: (...happened: Happened) => void): () => void {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    emit(...happened: Happened): void {
      for (const listener of listeners) listener(...happened);
    },
  };
}

/** What others tell people about, or act on, as it happens to the board. */
export const boardEvents = {
  /** Every refresh that succeeded, also one that brought nothing new: the board now, and the one before it. */
  snapshotReceived: createEvent<[snapshot: BoardSnapshot, previous: BoardSnapshot | null]>(),
  moveConfirmed: createEvent<[move: ConfirmedMove]>(),
};
