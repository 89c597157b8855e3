import { createLatest } from '#shared/lib/async';
import { orRefusal } from '../shell';

/** What is being done to a request, or a copy. */
export type MaintenanceAction = 'create' | 'preview' | 'apply' | 'rollback';
export type ListStatus = 'idle' | 'loading' | 'done' | 'error';

/** The requests or the copies of a project. Their store holds them under names of its own. */
interface Records<Item> {
  /** Whose records these are. */
  team: string | null;
  /** The newest first. */
  items: readonly Item[];
  status: ListStatus;
  error: string | null;
  busy: MaintenanceAction | null;
}

interface Refusal {
  ok: false;
  error: string;
}

interface RecordsSource<Item, Done> {
  get(): Records<Item>;
  set(records: Records<Item>): void;
  list(teamName: string): Promise<{ ok: true; items: readonly Item[] } | Refusal>;
  /** The record that an action gives back. */
  recordOf(done: Done): Item;
  /** What to say of an action that fails without a word. */
  failures: Readonly<Record<MaintenanceAction, string>>;
}

/** Who waits to hear of a failure waits no longer than this for a look at what was done. */
const LONGEST_LOOK_MS = 10_000;

/** Lists the records of a project and works on them, requests and copies alike. */
export function createRecords<Item extends { id: string; createdAt: string }, Done extends { ok: true }>(
  source: RecordsSource<Item, Done>,
) {
  const { get, list } = source;
  const change = (changes: Partial<Records<Item>>) => source.set({ ...get(), ...changes });
  const reads = createLatest();

  async function load(teamName: string): Promise<void> {
    const isLatest = reads.begin();
    const { team, items } = get();
    change({ team: teamName, items: team === teamName ? items : [], status: 'loading', error: null });
    const reply = await list(teamName);
    if (!isLatest()) return;
    change(reply.ok ? { items: reply.items, status: 'done' } : { items: [], status: 'error', error: reply.error });
  }

  /** Takes over a record as it is now, unless another project is shown meanwhile. */
  function keep(teamName: string, record: Item): void {
    const { team, items } = get();
    if (team !== teamName) return;
    const others = items.filter(({ id }) => id !== record.id);
    change({ items: [record, ...others].toSorted((a, b) => b.createdAt.localeCompare(a.createdAt)) });
  }

  /** One action at a time: the next one must see what this one has done. */
  async function act(
    kind: MaintenanceAction,
    teamName: string,
    call: () => Promise<Done | Refusal>,
  ): Promise<Done | Refusal> {
    if (get().busy !== null) return { ok: false, error: '別の処理を実行中です。完了までお待ちください' };
    change({ busy: kind });
    const reply = await orRefusal(call(), source.failures[kind]);
    if (reply.ok) keep(teamName, source.recordOf(reply));
    if (get().team === teamName) {
      const isLoading = get().status === 'loading';
      if (!reply.ok) {
        const looked = isLoading ? load(teamName) : lookAgain(teamName);
        await Promise.race([looked, new Promise((resolve) => setTimeout(resolve, LONGEST_LOOK_MS))]);
      }
      // A list that was asked for before the action does not know of it.
      else if (isLoading) load(teamName);
      else reads.invalidate();
    }
    change({ busy: null });
    return reply;
  }

  /** Without an answer nobody knows what an action has done, and doing it again could do it twice. */
  async function lookAgain(teamName: string): Promise<void> {
    const isLatest = reads.begin();
    const reply = await list(teamName);
    if (isLatest() && reply.ok) change({ items: reply.items });
  }

  return { load, keep, act };
}
