/*
 * Shows the drawer for one user, with the tabs of USER_TABS and a shared place for questions,
 * errors and notices. A tab edits the common fields and calls `ask` with a change; useUserChanges
 * holds that change until the confirmation calls apply. The parent decides when the drawer opens,
 * closes and goes away.
 */
import { useState } from 'react';
import type { ManagedDirectory, ManagedRole, ManagedUser } from '#shared/accounts/userManagement';
import { Badge, ConfirmDialog, Notice, Tabs } from '../kit';
import { UserAvatar } from '../shell';
import { ManagementDialog } from './ManagementDialog';
import { USER_TABS, type UserTabId } from './UserTabs';
import { useUserChanges } from './userChanges';

interface UserDetailsProps {
  /** As the page had it when the drawer opened. */
  user: ManagedUser;
  /**
   * Its viewerId tells whether people are looking at themselves; the tabs also take the projects
   * on offer from it.
   */
  directory: ManagedDirectory;
  initialTab: UserTabId;
  /**
   * The page sets this to false to start the closing and drops the drawer on onExited.
   */
  open: boolean;
  onClose(): void;
  onExited(): void;
  onChanged(): void;
}

/** Everything that an administrator may change about one user. The server decides in the end. */
export function UserDetails({ user, directory, initialTab, open, onClose, onExited, onChanged }: UserDetailsProps) {
  // The initial tab is read on the first render only. Showing another user needs a new mount,
  // which the page gets by using the user's id as key.
  const [tab, setTab] = useState(initialTab);
  // The hook gets the bare onClose, so a close that it starts itself does not pass through close()
  // below.
  const { asked, ask, cancel, apply, busy, error, notice } = useUserChanges({ onChanged, onClose });
  // What is typed in one tab stays while people look at another.
  const [fields, setFields] = useState({
    displayName: user.displayName,
    loginId: user.loginId,
    password: '',
    project: '',
    role: 'member' as ManagedRole,
  });
  // Needs a capital letter to be rendered as a component in JSX.
  const { Body } = USER_TABS[tab];
  // The tabs use this to hold back changes that people may not make to their own account.
  const isSelf = user.id === directory.viewerId;

  function close() {
    // A change whose answer was lost may have been made all the same.
    if (error) onChanged();
    // Comes after the reload request, and runs whether or not there was an error.
    onClose();
  }

  return (
    <ManagementDialog title={`${user.displayName}のユーザー設定`} open={open} onClose={close} onExited={onExited}>
      <div className="mb-4 flex items-center gap-3">
        <UserAvatar name={user.displayName} memberId={user.id} size={44} />
        <div className="min-w-0">
          <p className="flex items-center gap-2 text-base font-bold">
            <span className="min-w-0 truncate">{user.displayName}</span>
            {isSelf && <Badge>自分</Badge>}
          </p>
          <p className="text-xs text-mute wrap-anywhere">ID: {user.loginId}</p>
        </div>
      </div>
      <Tabs
        label="ユーザー設定の項目"
        value={tab}
        onChange={setTab}
        tabs={Object.entries(USER_TABS).map(([id, { label }]) => ({ value: id as UserTabId, label }))}
      >
        <div className="flex flex-col items-stretch gap-6 py-5">
          <Body
            user={user}
            isSelf={isSelf}
            directory={directory}
            fields={fields}
            setField={(field) => setFields((current) => ({ ...current, ...field }))}
            ask={ask}
          />
        </div>
      </Tabs>
      {error && <Notice tone="danger">{error}</Notice>}
      {notice && <Notice tone="success">{notice}</Notice>}
      {asked && (
        <ConfirmDialog
          title={asked.title}
          message={asked.message}
          confirmLabel={asked.confirmLabel ?? '変更する'}
          tone="danger"
          busy={busy}
          onConfirm={apply}
          onCancel={cancel}
        />
      )}
    </ManagementDialog>
  );
}
