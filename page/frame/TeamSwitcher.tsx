/*
 * Lets the user see and change the project the console works on. The list is read when the
 * switcher mounts and handed to the menu in the popover; the choice itself lives in the settings
 * store and comes back as the `teamName` prop. Picking an entry saves that setting first, then
 * resets the board store so that tickets of the former project do not linger, then closes the
 * popover. The trigger has two looks, for the sidebar and for the top bar, over the same logic.
 */
import clsx from 'clsx';
import { Check, ChevronDown, Folder } from 'lucide-react';
import { type KeyboardEvent, useCallback, useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { TeamInfo } from '#shared/board/board';
import { isSameProject } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import { useBoardStore } from '../board';
import { Notice, Popover, Spinner } from '../kit';
import { avatarColor, ProductionBadge, teamInitial, useSettingsStore } from '../shell';

/**
 * A name of blanks alone falls back to the id, so a row is not left without a label.
 */
const displayNameOf = (team: TeamInfo) => team.name.trim() || team.id;

/**
 * Both null means the read is still under way. After that one of them is set: `teams` on success,
 * `error` on failure.
 */
interface TeamList {
  teams: TeamInfo[] | null;
  error: string | null;
}

const UNREAD: TeamList = { teams: null, error: null };

function useTeamList(): { list: TeamList; read(): void } {
  const [list, setList] = useState(UNREAD);
  // Must keep its identity, because the effect below depends on it; a new function per render
  // would fetch the list again and again.
  const read = useCallback(() => {
    // Going back to the unread state clears an old error, so the menu shows its spinner during the
    // new attempt.
    setList(UNREAD);
    // Tells two failures apart: a reply that reports an error brings its own text, while a
    // rejected call gets a fixed one.
    quillmark.listTeams().then(
      (reply) => setList(reply.ok ? { teams: reply.teams, error: null } : { teams: null, error: reply.error }),
      () => setList({ teams: null, error: 'チーム一覧の取得に失敗しました' }),
    );
  }, []);
  useEffect(read, [read]);
  return { list, read };
}

interface TeamSwitcherProps {
  settings: AppSettings;
  variant?: 'sidebar' | 'topbar';
}

/** Shows the chosen project and lets the user choose another, which the whole console then follows. */
export function TeamSwitcher({ settings: { teamName }, variant = 'sidebar' }: TeamSwitcherProps) {
  const { list, read } = useTeamList();
  const [open, setOpen] = useState(false);
  // Compared through `isSameProject`, as everywhere in this menu, so the face, the check mark and
  // the early exit in `selectTeam` agree on which project is current.
  const current = list.teams?.find((team) => isSameProject(teamName, team.id));
  // While the list is loading, has failed or lacks the project, the name from the settings stands
  // in, so the trigger is never without its label on that account.
  const displayName = current ? displayNameOf(current) : teamName;
  const toggle = (next: boolean) => {
    // A list that failed in a moment without network is wanted again now.
    if (next && list.error) read();
    setOpen(next);
  };
  // Both faces are defined at module level, so choosing one during a render does not remount it.
  const Face = variant === 'sidebar' ? SidebarFace : TopbarFace;
  return (
    <Popover
      label="プロジェクト一覧"
      open={open}
      onOpenChange={toggle}
      side={variant === 'sidebar' ? 'right' : 'bottom'}
      firstFocus="[aria-checked=true]"
      padded={false}
      className="w-72 [scrollbar-gutter:auto]"
      trigger={
        <button
          type="button"
          aria-haspopup="menu"
          aria-label={`プロジェクト ${displayName}を切り替え`}
          title={`プロジェクト: ${displayName}（キー: ${teamName}。クリックで切り替え）`}
          className={clsx('group cursor-pointer', variant === 'sidebar' ? 'rounded-2xl' : 'rounded-full')}
        >
          <Face displayName={displayName} teamName={teamName} />
        </button>
      }
    >
      <TeamMenu list={list} teamName={teamName} onDone={() => setOpen(false)} />
    </Popover>
  );
}

interface FaceProps {
  displayName: string;
  teamName: string;
}

/**
 * Follows `aria-expanded` of the surrounding element marked `group`, the trigger button, and so
 * needs no state of its own.
 */
const turned = 'transition-transform duration-150 group-aria-expanded:rotate-180';

/**
 * Colour and initial come from the display name, just as in the menu rows, so a project's colour
 * is the same in both places. The production badge is looked up by `teamName` instead.
 */
function SidebarFace({ displayName, teamName }: FaceProps) {
  return (
    <span className="flex flex-col items-center gap-1">
      <span
        className="relative flex size-11 items-center justify-center rounded-2xl text-sm font-bold text-white"
        style={{ background: avatarColor(displayName) }}
      >
        {teamInitial(displayName)}
        <ProductionBadge teamName={teamName} variant="dot" className="absolute -top-1 -right-1" />
        <span className="absolute -right-1 -bottom-1 flex size-4 items-center justify-center rounded-full border border-line bg-surface text-ink">
          <ChevronDown className={clsx('size-2.5', turned)} aria-hidden />
        </span>
      </span>
      <span className="max-w-17 truncate text-xs text-mute">{displayName}</span>
    </span>
  );
}

function TopbarFace({ displayName, teamName }: FaceProps) {
  return (
    <span className="flex h-8 max-w-56 items-center gap-2 rounded-full border border-line bg-surface pr-2.5 pl-1 text-sm text-ink group-hover:border-accent">
      <span
        className="flex size-6 shrink-0 items-center justify-center rounded-full text-[10px] font-bold text-white"
        style={{ background: avatarColor(displayName) }}
      >
        {teamInitial(displayName)}
      </span>
      <span className="truncate font-semibold">{displayName}</span>
      <ProductionBadge teamName={teamName} variant="label" />
      <ChevronDown
        className={clsx('size-3.5 shrink-0 text-mute group-aria-expanded:text-accent', turned)}
        aria-hidden
      />
    </span>
  );
}

const ARROWS: Readonly<Record<string, 'nextElementSibling' | 'previousElementSibling'>> = {
  ArrowDown: 'nextElementSibling',
  ArrowUp: 'previousElementSibling',
};

/**
 * Walks between neighbouring elements, so the rows must remain direct siblings inside the menu. On
 * the last row ArrowDown finds no neighbour and the focus stays, without wrapping round. The
 * default is prevented even then, which keeps the list from scrolling; other keys pass through
 * untouched.
 */
function moveWithArrows(event: KeyboardEvent) {
  const direction = ARROWS[event.key];
  if (!direction) return;
  event.preventDefault();
  const next = document.activeElement?.[direction];
  if (next instanceof HTMLElement) next.focus();
}

interface TeamMenuProps {
  list: TeamList;
  teamName: string;
  onDone(): void;
}

function TeamMenu({ list, teamName, onDone }: TeamMenuProps) {
  // Holds the id of the project being switched to, not just a flag: it places the spinner in the
  // right row and, while set, disables all rows.
  const [switching, setSwitching] = useState<string | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  // A failed switch takes precedence over a failed read. The rows stay below the message, so the
  // user can try again at once.
  const error = failure ?? list.error;

  async function selectTeam(projectKey: string) {
    if (switching) return;
    // Choosing the current project just closes the menu; going on would write the same setting and
    // empty the board for nothing.
    if (isSameProject(teamName, projectKey)) {
      onDone();
      return;
    }
    setSwitching(projectKey);
    setFailure(null);
    try {
      // The reset waits for the save. If the save fails, the board keeps its tickets, the menu
      // stays open and the message appears.
      await useSettingsStore.getState().change({ teamName: projectKey });
      useBoardStore.getState().reset();
      onDone();
    } catch {
      setFailure('チームの切り替えに失敗しました');
    } finally {
      // Runs after success and failure alike, so the rows can be used again in either case.
      setSwitching(null);
    }
  }

  return (
    <div className="p-1.5">
      <h2 className="flex items-center gap-1.5 px-2.5 pt-1.5 pb-2 text-xs font-semibold text-mute">
        <Folder className="size-3.5" aria-hidden />
        プロジェクトを切り替え
      </h2>
      {!list.teams && !error && (
        <p className="flex items-center gap-2 px-2.5 py-2 text-sm text-mute">
          <Spinner />
          取得中…
        </p>
      )}
      {error && (
        <Notice tone="danger" className="m-1">
          {error}
        </Notice>
      )}
      <div role="menu" aria-label="プロジェクト一覧" onKeyDown={moveWithArrows}>
        {list.teams?.map((team) => (
          <button
            key={team.id}
            type="button"
            role="menuitemradio"
            aria-checked={isSameProject(teamName, team.id)}
            disabled={switching !== null}
            title={`${displayNameOf(team)}（キー: ${team.id}）`}
            onClick={() => selectTeam(team.id)}
            className="flex min-h-9 w-full cursor-pointer items-center gap-2.5 rounded-md px-2.5 text-left text-sm hover:bg-hover disabled:cursor-default aria-checked:bg-accent/10 aria-checked:font-semibold"
          >
            <span
              className="flex size-6 shrink-0 items-center justify-center rounded-md text-white"
              style={{ background: avatarColor(displayNameOf(team)) }}
            >
              <Folder className="size-3.5" aria-hidden />
            </span>
            <span className="min-w-0 flex-1 truncate">{displayNameOf(team)}</span>
            <ProductionBadge teamName={team.id} variant="label" />
            {switching === team.id && <Spinner />}
            {isSameProject(teamName, team.id) && <Check className="size-4 shrink-0 text-accent" aria-hidden />}
          </button>
        ))}
      </div>
    </div>
  );
}
