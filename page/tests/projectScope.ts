import { createLatest } from '#shared/lib/async';
import { currentTeamName, orRefusal } from '../shell';
import { emptyProject, type ProjectData, type WindowData } from './testState';

type Data = ProjectData & WindowData;
type Reply = { ok: true } | { ok: false; error: string };
type Success<Answer> = Extract<Answer, { ok: true }>;
type FieldOf<Type> = { [Field in keyof Data]: Type extends Data[Field] ? Field : never }[keyof Data];
type Flag = Extract<FieldOf<boolean>, `${string}${'ing' | 'Busy'}`>;
type ErrorField = Extract<FieldOf<string>, `${string}Error`>;

interface Request<Answer> {
  /** True while the request is on its way. */
  busy: Flag;
  error: ErrorField;
  request(teamName: string | null): Promise<Answer>;
  /** The text for a call that fails altogether. */
  failed: string;
  /** Started once the store shows the outcome. */
  next?: readonly (() => unknown)[];
}

interface Load<Answer> extends Request<Answer> {
  /** What the store shows then. May ask further, and is not heard when the project changes meanwhile. */
  show(reply: Success<Answer>): Partial<Data> | Promise<Partial<Data>>;
  /** What the store shows besides the error when the service refuses. */
  refused?: Partial<Data>;
}

interface Change<Answer> extends Request<Answer> {
  done(reply: Success<Answer>): Partial<Data>;
}

export type ProjectScope = ReturnType<typeof createProjectScope>;

/**
 * Keeps the store's data to the chosen project: a reply that arrives after people chose another, or after a newer
 * one of its kind, changes nothing.
 */
export function createProjectScope(get: () => Data, set: (changes: Partial<Data>) => void) {
  /** Puts the store on the chosen project, which empties it when the data is of another. */
  function enterProject(): string | null {
    const teamName = currentTeamName();
    if (get().dataTeamName !== teamName) set({ ...emptyProject, dataTeamName: teamName });
    return teamName;
  }

  const isShown = (teamName: string | null) => currentTeamName() === teamName && get().dataTeamName === teamName;

  const goOn = ({ next = [] }: Pick<Request<unknown>, 'next'>) => {
    for (const action of next) action();
  };

  /** Makes the action that reads something anew. While it runs, asking again for the same project does nothing. */
  function load<Answer extends Reply>(of: Load<Answer>): () => Promise<void> {
    const latest = createLatest();
    let loadedTeam: string | null = null;
    return async () => {
      const teamName = enterProject();
      if (get()[of.busy] && loadedTeam === teamName) return;
      loadedTeam = teamName;
      const isLatest = latest.begin();
      const isCurrent = () => isLatest() && isShown(teamName);
      set({ [of.busy]: true });
      const reply: Reply | null = await of.request(teamName).catch(() => null);
      if (isCurrent()) {
        const shown = reply?.ok ? await of.show(reply as Success<Answer>) : reply && of.refused;
        if (isCurrent()) {
          const error = reply?.ok ? null : (reply?.error ?? of.failed);
          set({ [of.error]: error, ...shown });
          goOn(of);
        }
      }
      if (isLatest()) set({ [of.busy]: false });
    };
  }

  /** Asks the test centre to do something for the chosen project, unless it is being asked already. */
  async function change<Answer extends Reply>(of: Change<Answer>): Promise<void> {
    const teamName = enterProject();
    if (get()[of.busy]) return;
    set({ [of.busy]: true, [of.error]: null });
    const reply: Reply = await orRefusal(of.request(teamName), of.failed);
    if (!isShown(teamName)) return;
    set({ [of.busy]: false, ...(reply.ok ? of.done(reply as Success<Answer>) : { [of.error]: reply.error }) });
    if (reply.ok) goOn(of);
  }

  return { enterProject, isShown, load, change };
}
