/*
 * Draws the context menu for the checked tickets: three sections that unfold, then deleting and
 * clearing. It knows the number of tickets but not which they are, so each choice goes out through
 * a callback and the caller applies it to the selection.
 */
import { CircleCheck, Copy, Trash2, UserRound, X } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { TeamInfo, WorkflowState } from '#shared/board/board';
import { ContextMenu, MenuItem, MenuLabel, MenuSection, MenuSeparator } from '../kit';
import type { Point } from '../shell';

interface BulkActionMenuProps {
  /** Where the pointer was. */
  at: Point;
  /** How many tickets are checked. */
  count: number;
  states: readonly WorkflowState[];
  assignees: readonly { id: string; name: string }[];
  /** The other projects; null while they are being read. */
  copyTargets: readonly TeamInfo[] | null;
  onChangeState(stateId: string): void;
  /**
   * Null takes the assignee away.
   */
  onChangeAssignee(memberId: string | null): void;
  onCopyToTeam(team: TeamInfo): void;
  /**
   * Reports the choice only; in Board the question comes before the deletion.
   */
  onDelete(): void;
  onClearSelection(): void;
  onClose(): void;
}

type Section = 'state' | 'assignee' | 'copy';

/** What can be done with all checked tickets at once. */
export function BulkActionMenu(props: BulkActionMenuProps) {
  const { at, count, states, assignees, copyTargets, onClose } = props;
  // One value for all sections, so at most one is open. With "state" open, a click on "copy"
  // switches to it, and a second click on "copy" sets null.
  const [open, setOpen] = useState<Section | null>(null);

  // Called as a function and not used as a component. A component defined in here would be a new
  // type at each drawing, and React would mount the section afresh.
  const section = (id: Section, icon: ReactNode, label: string, children: ReactNode) => (
    <MenuSection icon={icon} label={label} open={open === id} onToggle={() => setOpen(open === id ? null : id)}>
      {children}
    </MenuSection>
  );

  // For the copy targets, null and an empty list both lead to the paragraph, as neither has a
  // length above 0. There null reads as still loading, and an empty list as no other project.
  return (
    <ContextMenu at={at} label="選択した課題の操作" onClose={onClose}>
      <MenuLabel>{count} 件を選択中</MenuLabel>
      {section(
        'state',
        <CircleCheck aria-hidden />,
        'ステータスを変更',
        states.map(({ id, name, color }) => (
          <MenuItem key={id} icon={<StateDot color={color} />} onSelect={() => props.onChangeState(id)}>
            {name}
          </MenuItem>
        )),
      )}
      {section(
        'assignee',
        <UserRound aria-hidden />,
        '担当者を変更',
        <>
          <MenuItem onSelect={() => props.onChangeAssignee(null)}>担当者なし</MenuItem>
          {assignees.map(({ id, name }) => (
            <MenuItem key={id} onSelect={() => props.onChangeAssignee(id)}>
              {name}
            </MenuItem>
          ))}
        </>,
      )}
      {section(
        'copy',
        <Copy aria-hidden />,
        '他のプロジェクトへコピー',
        copyTargets?.length ? (
          copyTargets.map((team) => (
            <MenuItem key={team.id} onSelect={() => props.onCopyToTeam(team)}>
              {team.name}
            </MenuItem>
          ))
        ) : (
          <p className="px-2.5 py-2 text-xs text-mute">
            {copyTargets ? 'コピーできる他のプロジェクトがありません' : 'プロジェクトを読み込み中…'}
          </p>
        ),
      )}
      <MenuSeparator />
      <MenuItem danger icon={<Trash2 aria-hidden />} onSelect={props.onDelete}>
        選択した課題を削除
      </MenuItem>
      <MenuItem icon={<X aria-hidden />} onSelect={props.onClearSelection}>
        選択を解除
      </MenuItem>
    </ContextMenu>
  );
}

/** A state's colour, which comes from the project. */
export const StateDot = ({ color }: { color: string }) => (
  <span aria-hidden className="size-2 shrink-0 rounded-full" style={{ background: color }} />
);
