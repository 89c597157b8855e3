/*
 * Lists the users with their login id and their role in each project, and opens one when its row
 * is pressed. The table keeps no state: it marks the viewer's own row by comparing ids and passes
 * the pressed user up through onOpen.
 */
import { ShieldCheck } from 'lucide-react';
import { useId } from 'react';
import type { ManagedDirectory, ManagedUser } from '#shared/accounts/userManagement';
import { Badge } from '../kit';
import { UserAvatar } from '../shell';
import { ROLE_NAMES } from './managedRoles';

interface UserTableProps {
  directory: ManagedDirectory;
  /**
   * Announced through aria-busy only; the rows stay in place and can still be opened during a
   * reload.
   */
  busy: boolean;
  /**
   * Gets the user object from the list itself, so the drawer starts from the values that the row
   * showed.
   */
  onOpen(user: ManagedUser): void;
}

export const UserTable = ({ directory: { users, viewerId }, busy, onOpen }: UserTableProps) => (
  <table aria-busy={busy} className="w-full table-fixed text-left text-sm">
    <thead className="text-xs text-mute">
      <tr className="border-b border-line *:px-4 *:py-2 *:font-semibold">
        <th className="w-[34%]">ユーザー</th>
        <th className="w-[22%]">ログインID</th>
        <th>参加プロジェクト・権限</th>
      </tr>
    </thead>
    <tbody className="divide-y divide-line">
      {users.map((user) => (
        <UserRow key={user.id} user={user} isSelf={user.id === viewerId} onOpen={() => onOpen(user)} />
      ))}
    </tbody>
  </table>
);

/** The whole row is its button. */
function UserRow({ user, isSelf, onOpen }: { user: ManagedUser; isSelf: boolean; onOpen(): void }) {
  // A prefix unique to each row. It gives two cells their ids, so that the button's
  // aria-describedby can read out the login id and the projects along with its label.
  const id = useId();
  const { displayName, loginId, projects, isSystemAdmin } = user;
  // The button's ::after is stretched over the row, so a press anywhere reaches a real button that
  // the keyboard can use too. This depends on `relative` on the row: without it the overlay would
  // spread to the next positioned ancestor and cover more than its own row.
  return (
    <tr className="relative *:px-4 *:py-2.5 hover:bg-hover">
      <td>
        <button
          type="button"
          aria-label={`${displayName}を管理`}
          aria-describedby={`${id}-login ${id}-projects`}
          onClick={onOpen}
          className="flex w-full cursor-pointer items-center gap-2.5 text-left after:absolute after:inset-0 focus-visible:outline-none focus-visible:after:outline-2 focus-visible:after:-outline-offset-2 focus-visible:after:outline-accent"
        >
          <UserAvatar name={displayName} memberId={user.id} size={32} />
          <span className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-0.5">
            <span className="min-w-0 font-semibold wrap-anywhere">{displayName}</span>
            {isSystemAdmin && (
              <Badge tone="accent" icon={<ShieldCheck className="size-3" aria-hidden />}>
                システム管理者
              </Badge>
            )}
            {isSelf && <Badge>自分</Badge>}
          </span>
        </button>
      </td>
      <td id={`${id}-login`} className="font-mono text-xs wrap-anywhere">
        {loginId}
      </td>
      <td id={`${id}-projects`}>
        <ul className="flex flex-wrap gap-1.5">
          {projects.map(({ projectKey, role }) => (
            <li key={projectKey}>
              <Badge tone={role === 'admin' ? 'accent' : 'neutral'}>
                {projectKey} <span className="font-normal">{ROLE_NAMES[role]}</span>
              </Badge>
            </li>
          ))}
        </ul>
      </td>
    </tr>
  );
}
