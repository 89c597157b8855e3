import type { WorkflowState } from '#shared/board/board';
import { HUMAN_ACTION_STATE_NAME, START_STATE_NAME } from '#shared/board/states';
import { useBoardStore } from '../board';

const LOOK_INTERVAL_MS = 3000;
const TIME_LIMIT_MS = 120_000;

const sleep = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

interface StoppingTicket {
  id: string;
  identifier: string;
}

/**
 * Waits until the automation has stopped the ticket, and then hands it to the automation again. What becomes of
 * it shows as notices of the board: the form that asked for it has long gone.
 */
export async function restartWithFable(
  { id, identifier }: StoppingTicket,
  states: readonly WorkflowState[],
  { interval = LOOK_INTERVAL_MS, limit = TIME_LIMIT_MS } = {},
): Promise<void> {
  const { setNotice, refresh, moveIssue } = useBoardStore.getState();
  const idOf = (name: string) => states.find((state) => state.name === name)?.id;
  const currentState = () => useBoardStore.getState().snapshot?.issues.find((issue) => issue.id === id)?.stateId;
  const byHand = `停止後に「${START_STATE_NAME}」へ戻すとFableで再開します`;

  const stopped = idOf(HUMAN_ACTION_STATE_NAME);
  const start = idOf(START_STATE_NAME);
  if (stopped === undefined || start === undefined) {
    setNotice(`${identifier}: 停止を要求しました。${byHand}`);
    return;
  }
  setNotice(`${identifier}: 実行中の実装を停止しています…(Fableで再開します)`);
  let handedBack = false;
  for (const end = Date.now() + limit; Date.now() < end; ) {
    await sleep(interval);
    await refresh();
    if (currentState() === stopped) {
      await moveIssue(id, start);
      handedBack = true;
    }
    // After a refused move the ticket still stands there, and the next look tries again.
    if (currentState() === start || (handedBack && currentState() !== stopped)) {
      setNotice(`${identifier}: ${handedBack ? '停止を確認し、' : ''}Fableで実装を再開しました`);
      return;
    }
  }
  setNotice(`${identifier}: 停止の完了を確認できませんでした。${byHand}`);
}
