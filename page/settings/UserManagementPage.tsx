/*
 * Lets people search, page through and open the users they may manage, and add new ones.
 * useUserDirectory holds the list with its search and offset, and this page holds which drawer is
 * open. Closing has two phases: `closing` lets the drawer leave the screen, and forgetDrawer then
 * removes it. After a user is added, the same drawer slot goes straight on to that user's details,
 * and changes made there reload the list, the profile and, if loaded, the board.
 */
import { ChevronLeft, ChevronRight, RefreshCw, UserPlus, UserRoundCog, Users } from 'lucide-react';
import { useRef, useState } from 'react';
import { DIRECTORY_SEARCH_MAX, type ManagedUser } from '#shared/accounts/userManagement';
import { useBoardStore } from '../board';
import { Badge, Button, EmptyState, Loading, Notice, Page, PageHeading, Panel, SearchField } from '../kit';
import { useProfileStore } from '../shell';
import { AddUserDialog } from './AddUserDialog';
import { UserDetails } from './UserDetails';
import { UserTable } from './UserTable';
import type { UserTabId } from './UserTabs';
import { useUserDirectory } from './userDirectory';

/** What stands in the drawer: the form for a new user, or one who exists. */
type Drawer = 'new' | { user: ManagedUser; tab: UserTabId };

/** The ticket server's users, for those who may manage them. The chosen project plays no part here. */
export function UserManagementPage() {
  // Null means no drawer. It holds the user object as it was when opened, so a reload of the list
  // does not replace it.
  const [drawer, setDrawer] = useState<Drawer | null>(null);
  // True while the drawer is leaving: it is still mounted but gets `open` as false.
  const [closing, setClosing] = useState(false);
  const [notice, setNotice] = useState('');
  // The place for the keyboard focus when the element that had it no longer exists.
  const addButton = useRef<HTMLButtonElement>(null);
  // Through this callback the hook can drop the drawer at once, without the closing phase.
  const users = useUserDirectory(() => setDrawer(null));
  const { directory, loading, error } = users;

  // `closing` has to be reset here too. Otherwise a drawer opened while the former one was still
  // leaving would start out closed.
  function open(next: Drawer) {
    setClosing(false);
    setDrawer(next);
  }

  // Runs when the drawer has left the screen. Clearing the drawer any sooner would cut its exit
  // short.
  function forgetDrawer() {
    setDrawer(null);
    setClosing(false);
    // The row that opened the drawer takes the keyboard back, unless it has gone.
    setTimeout(() => {
      // Focus rests on the body when the element that held it is gone. If a row has it again,
      // nothing happens. The timeout lets the current work finish first, and the button may be
      // missing if there is no directory.
      if (document.activeElement === document.body) addButton.current?.focus();
    });
  }

  // Receives the new user from the add form and replaces that form with the user's details, with
  // no closing phase between them.
  function continueWith(user: ManagedUser) {
    // The hint in the notice goes with the tab chosen below: both depend on whether the viewer may
    // manage this user's credentials.
    const next = user.canManageCredentials
      ? '続けて初期パスワードを設定できます。'
      : 'ログイン設定は、全参加プロジェクトの管理者が変更できます。';
    setNotice(`${user.displayName}さんの参加情報を登録しました。${next}`);
    // Clears the search, so that a filter from before cannot hide the new user.
    users.find('');
    // Without the right to manage credentials the password tab would offer nothing but an
    // explanation, so the projects tab opens instead.
    open({ user, tab: user.canManageCredentials ? 'password' : 'projects' });
  }

  /** Names and memberships show all over the console. */
  function followChange() {
    users.reload();
    useProfileStore.getState().load();
    // Reads the store at this moment without subscribing, so changes on the board do not render
    // this page again.
    const { snapshot, refreshAnew } = useBoardStore.getState();
    // With no snapshot there is no board on hand that could show old names.
    if (snapshot) refreshAnew();
  }

  // Shared by both drawers so that they close in the same way: onClose just starts the closing,
  // and onExited ends it.
  const dialog = { open: !closing, onClose: () => setClosing(true), onExited: forgetDrawer };

  return (
    <Page>
      <PageHeading
        eyebrow="ACCESS MANAGEMENT"
        icon={<UserRoundCog />}
        title="ユーザー管理"
        actions={
          <>
            <Button
              disabled={loading}
              onClick={users.reload}
              icon={<RefreshCw className={loading ? 'size-3.5 animate-spin' : 'size-3.5'} aria-hidden />}
            >
              更新
            </Button>
            {directory && (
              <Button
                ref={addButton}
                tone="accent"
                onClick={() => open('new')}
                icon={<UserPlus className="size-3.5" aria-hidden />}
              >
                ユーザーを追加
              </Button>
            )}
          </>
        }
      >
        ユーザーの追加、名前・ログイン設定、プロジェクトの権限を管理します。
      </PageHeading>
      {error !== null && <Notice tone="danger">{error}</Notice>}
      {notice && <Notice tone="success">{notice}</Notice>}
      {!directory && loading && <Loading label="管理権限とユーザーを確認中…" />}
      {directory && <Directory users={users} onOpen={(user) => open({ user, tab: 'basic' })} />}
      {directory && drawer === 'new' && (
        <AddUserDialog projects={directory.projects} onAdded={continueWith} {...dialog} />
      )}
      {directory && drawer && drawer !== 'new' && (
        <UserDetails
          key={drawer.user.id}
          user={drawer.user}
          initialTab={drawer.tab}
          directory={directory}
          onChanged={followChange}
          {...dialog}
        />
      )}
    </Page>
  );
}

interface DirectoryProps {
  /**
   * The whole result of the hook, since the panel needs the search, the offset and the paging
   * beside the list itself.
   */
  users: ReturnType<typeof useUserDirectory>;
  onOpen(user: ManagedUser): void;
}

/**
 * find starts a search and turn moves by one page, with -1 for back and 1 for forward. Both paging
 * buttons are disabled during loading, so a second turn cannot start from an offset that is about
 * to change.
 */
function Directory({ users: { directory, loading, search, offset, find, turn }, onOpen }: DirectoryProps) {
  // The page draws this only with a directory; the check is there to narrow the type for the code
  // below.
  if (!directory) return null;
  // The users on this page of the list, not the total. With an offset of 50 and 20 users the
  // footer reads 51 to 70; with no users it reports 0 instead of a range. Whether more follow
  // comes from hasMore.
  const count = directory.users.length;
  return (
    <Panel
      icon={<Users className="size-4" aria-hidden />}
      title={
        <>
          ユーザー一覧 <span className="ml-1 text-xs font-normal text-mute">表示中 {count}人</span>
        </>
      }
      padded={false}
    >
      <div className="flex flex-wrap items-center gap-3 border-b border-line px-4 py-3">
        <div className="min-w-0 flex-1 text-xs text-mute">
          <p className="mb-1 flex flex-wrap items-center gap-1.5">
            管理できるプロジェクト
            {directory.projects.map((key) => (
              <Badge key={key}>{key}</Badge>
            ))}
          </p>
          <p>名前やIDで検索し、ユーザーの行をクリックすると設定を開けます。</p>
        </div>
        <SearchField
          label="ユーザーを検索"
          placeholder="名前・ユーザーIDで検索"
          maxLength={DIRECTORY_SEARCH_MAX}
          query={search}
          onChange={find}
          className="w-72"
        />
      </div>
      {count > 0 ? (
        <UserTable directory={directory} busy={loading} onOpen={onOpen} />
      ) : (
        <EmptyState
          icon={<Users />}
          title={search ? '検索条件に一致するユーザーはいません' : 'ユーザーはいません'}
          action={search && <Button onClick={() => find('')}>検索条件をクリア</Button>}
        />
      )}
      <footer className="flex items-center gap-2 border-t border-line px-4 py-2 text-xs text-mute">
        <p role="status" className="min-w-0 flex-1 tabular-nums">
          {loading ? '一覧を更新中…' : count > 0 ? `${offset + 1}〜${offset + count}件を表示` : '0件を表示'}
        </p>
        <Button
          size="small"
          disabled={offset === 0 || loading}
          onClick={() => turn(-1)}
          icon={<ChevronLeft className="size-3.5" aria-hidden />}
        >
          前へ
        </Button>
        <Button
          size="small"
          disabled={!directory.hasMore || loading}
          onClick={() => turn(1)}
          icon={<ChevronRight className="size-3.5" aria-hidden />}
        >
          次へ
        </Button>
      </footer>
    </Panel>
  );
}
