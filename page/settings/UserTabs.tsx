/*
 * Holds the tabs of the user drawer: name and login id, projects and roles, password, and
 * deletion. The tabs send nothing by themselves. Each builds a change with a title, a message and
 * a `call`, and gives it to `ask`, so the request goes out after a confirmation. Typed values live
 * in the drawer's fields and come back as props, and what a viewer may not do is hidden, disabled
 * or explained.
 */
import { ShieldCheck, Trash2, UserMinus } from 'lucide-react';
import type { ComponentType, ReactNode, SubmitEvent } from 'react';
import { quillmark } from '#bridge/page';
import type { ManagedDirectory, ManagedRole, ManagedUser } from '#shared/accounts/userManagement';
import { Button, Field, Select, TextField } from '../kit';
import { loginIdField } from './AddUserDialog';
import { ROLE_NAMES, RoleSelect } from './managedRoles';
import type { AskedChange } from './userChanges';

/**
 * Used for the field's minLength and for the button, so 11 characters leave it disabled and 12
 * enable it. The hint under the field states the limit in its own words and has to be changed
 * along with it.
 */
const PASSWORD_MIN = 12;

/**
 * One object for all tabs, owned by the drawer. The names must therefore stay distinct across
 * tabs.
 */
interface Fields {
  displayName: string;
  loginId: string;
  /**
   * Emptied by PasswordTab once a reset has succeeded.
   */
  password: string;
  /** To take part in next; the first free one unless chosen. */
  project: string;
  /**
   * The role for a project about to be added. Roles in projects that the user already has come
   * from user.projects.
   */
  role: ManagedRole;
}

interface UserTabProps {
  /**
   * The values to compare with: `user` is what was stored when the drawer opened, `fields` what
   * has been typed since.
   */
  user: ManagedUser;
  isSelf: boolean;
  directory: ManagedDirectory;
  fields: Fields;
  /**
   * Merges the given part into the fields, so a tab passes just what it changes.
   */
  setField(field: Partial<Fields>): void;
  /**
   * Asking sends nothing. The request sits inside the change as a function, to be run after the
   * confirmation.
   */
  ask(change: AskedChange): void;
}

const Topic = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="flex flex-col items-start gap-3">
    <h3 className="text-sm">{title}</h3>
    {children}
  </section>
);

const Explanation = ({ children }: { children: ReactNode }) => (
  <p className="text-sm leading-relaxed text-mute">{children}</p>
);

/** A field or two and the button that asks about them. */
function AskForm({ onAsk, children }: { onAsk(): void; children: ReactNode }) {
  // Using a real form lets the Enter key submit, and the browser checks required fields and
  // lengths before this runs.
  function submit(event: SubmitEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    onAsk();
  }
  return (
    <form onSubmit={submit} className="flex w-full flex-wrap items-end gap-3">
      {children}
    </form>
  );
}

/**
 * The two topics are independent: each has its own form and asks for its own change, so changing
 * both takes two confirmations.
 */
function BasicTab({ user, fields, setField, ask }: UserTabProps) {
  // Trimmed for the comparison, the message and the request, while the field keeps the raw text so
  // that a space can be typed between words. A name of nothing but spaces passes `required`, but
  // is empty here and disables the button.
  const displayName = fields.displayName.trim();
  // The button compares this in lower case with the stored id, so for the id "abc" typing "ABC "
  // counts as no change. That relies on stored ids being lower case.
  const loginId = fields.loginId.trim();
  return (
    <>
      <Topic title="名前">
        {user.canManageCredentials ? (
          <AskForm
            onAsk={() =>
              ask({
                title: '名前を変更しますか？',
                message: `${user.displayName}さんの名前を「${displayName}」に変更します。全参加プロジェクトに反映します。`,
                // Uses the same trimmed value as the message, so what is confirmed is what is
                // sent.
                call: () => quillmark.renameManagedUser({ userId: user.id, displayName }),
              })
            }
          >
            <Field label="表示名" className="flex-1">
              <TextField
                aria-label="変更後の名前"
                required
                maxLength={30}
                value={fields.displayName}
                onChange={(event) => setField({ displayName: event.target.value })}
              />
            </Field>
            <Button type="submit" disabled={!displayName || displayName === user.displayName}>
              名前を変更
            </Button>
          </AskForm>
        ) : (
          <Explanation>名前を変更するには、このユーザーの全参加プロジェクトで管理者権限が必要です。</Explanation>
        )}
      </Topic>
      <Topic title="ログインID">
        {user.canManageCredentials ? (
          <AskForm
            onAsk={() =>
              ask({
                title: 'ユーザーIDを変更しますか？',
                message: `${user.displayName}さんのログインIDを「${loginId}」に変更します。チケットの履歴と参加情報は引き継ぎます。`,
                // Sent trimmed but in the case that was typed; lowering it serves just the
                // comparison on the button.
                call: () => quillmark.setManagedUserLoginId({ userId: user.id, loginId }),
              })
            }
          >
            <Field label="ユーザーID" className="flex-1">
              <TextField
                aria-label="変更後のユーザーID"
                {...loginIdField}
                value={fields.loginId}
                onChange={(event) => setField({ loginId: event.target.value })}
              />
            </Field>
            <Button type="submit" disabled={loginId.toLowerCase() === user.loginId}>
              IDを変更
            </Button>
          </AskForm>
        ) : (
          <Explanation>IDの変更には、全参加プロジェクトの管理者権限が必要です。</Explanation>
        )}
      </Topic>
    </>
  );
}

/**
 * A system administrator already has every project, and people may not change their own
 * memberships, so the form for adding is left out in both cases. The list below it stays visible,
 * with its controls disabled.
 */
function ProjectsTab(props: UserTabProps) {
  const { user, isSelf } = props;
  return (
    <>
      <SystemRole {...props} />
      <Topic title="参加プロジェクトと権限">
        {user.isSystemAdmin && (
          <Explanation>
            すべてのプロジェクトで管理者権限を継承しています。個別の参加先や権限を変更する場合は、先にシステム管理者を解除してください。
          </Explanation>
        )}
        {!user.isSystemAdmin && !isSelf && <AddMembership {...props} />}
        <Memberships {...props} />
      </Topic>
    </>
  );
}

/**
 * Has three outcomes: a viewer who is no system administrator reads who may change this, one
 * looking at their own account reads that it cannot be changed there, and otherwise the button
 * appears.
 */
function SystemRole({ user, isSelf, directory: { viewerIsSystemAdmin }, ask }: UserTabProps) {
  const { id: userId, displayName, isSystemAdmin } = user;
  // One button grants or withdraws the role, and the wording follows the user's present state.
  const askForSwitch = () =>
    ask({
      ...(isSystemAdmin
        ? {
            title: 'システム管理者を解除しますか？',
            message: `${displayName}さんのシステム管理者権限を解除します。個別に設定された参加プロジェクトと権限は残ります。`,
          }
        : {
            title: 'システム管理者にしますか？',
            message: `${displayName}さんは、すべてのプロジェクトとユーザーを管理できるようになります。新しいプロジェクトも自動的に管理対象になります。`,
          }),
      // Sends the opposite of the state that the drawer shows, in line with the text chosen above.
      call: () => quillmark.setManagedUserSystemRole({ userId, systemAdmin: !isSystemAdmin }),
    });
  return (
    <Topic title="システム権限">
      <p className="flex items-center gap-1.5 text-sm font-semibold">
        {isSystemAdmin && <ShieldCheck className="size-4 text-accent" aria-hidden />}
        {isSystemAdmin ? 'システム管理者' : '通常ユーザー'}
      </p>
      <Explanation>
        システム管理者は、今後追加されるプロジェクトも含め、すべてのプロジェクトの管理者になります。
      </Explanation>
      {!viewerIsSystemAdmin && <Explanation>システム権限はシステム管理者だけが変更できます。</Explanation>}
      {viewerIsSystemAdmin && isSelf && <Explanation>自分自身のシステム権限は変更できません。</Explanation>}
      {viewerIsSystemAdmin && !isSelf && (
        <Button onClick={askForSwitch}>{isSystemAdmin ? 'システム管理者を解除' : 'システム管理者にする'}</Button>
      )}
    </Topic>
  );
}

function AddMembership({ user, directory, fields, setField, ask }: UserTabProps) {
  // Projects that the viewer can manage and the user is not yet in. With A, B and C on offer and
  // the user in B, this leaves A and C.
  const available = directory.projects.filter((key) => !user.projects.some(({ projectKey }) => projectKey === key));
  // Keeps the chosen project while it is still available and otherwise takes the first. With A and
  // C left, a choice of C holds; with no choice, or once C has been joined, it is A. The fallback
  // is not written back to the fields.
  const projectKey = available.find((key) => key === fields.project) ?? available[0];
  const { role } = fields;
  // Nothing is left to join, so there is no form; an index into an empty array gives undefined.
  if (projectKey === undefined) return null;
  return (
    <AskForm
      onAsk={() =>
        ask({
          title: 'プロジェクトに追加しますか？',
          message: `${user.displayName}さんを ${projectKey} に「${ROLE_NAMES[role]}」として追加します。`,
          // Adding and changing a role are the same request: it sets the role that the user has in
          // this project.
          call: () => quillmark.setManagedUserMembership({ userId: user.id, projectKey, role }),
        })
      }
    >
      <Field label="追加するプロジェクト" className="flex-1">
        <Select value={projectKey} onChange={(event) => setField({ project: event.target.value })}>
          {available.map((key) => (
            <option key={key} value={key}>
              {key}
            </option>
          ))}
        </Select>
      </Field>
      <Field label="追加時の権限" className="w-36">
        <RoleSelect value={role} onChange={(chosen) => setField({ role: chosen })} />
      </Field>
      <Button type="submit">プロジェクトに追加</Button>
    </AskForm>
  );
}

function Memberships({ user, isSelf, ask }: UserTabProps) {
  // The same two cases in which ProjectsTab leaves out the form for adding.
  const isFixed = isSelf || user.isSystemAdmin;
  // Takes the project first and returns the handler for its select, which then supplies the role.
  // Picking a role just asks: the select takes its value from user.projects and not from the pick.
  const askForRole = (projectKey: string) => (role: ManagedRole) =>
    ask({
      title: '権限を変更しますか？',
      message: `${user.displayName}さんの ${projectKey} の権限を「${ROLE_NAMES[role]}」に変更します。`,
      call: () => quillmark.setManagedUserMembership({ userId: user.id, projectKey, role }),
    });
  const askForEnd = (projectKey: string) =>
    ask({
      title: 'プロジェクトから外しますか？',
      message: `${user.displayName}さんを ${projectKey} から外します。他のプロジェクトの参加情報とチケットの履歴は残ります。`,
      // A null role ends the membership in this project; there is no separate request for it.
      call: () => quillmark.setManagedUserMembership({ userId: user.id, projectKey, role: null }),
    });
  return (
    <ul className="w-full divide-y divide-line">
      {user.projects.map(({ projectKey, role }) => (
        <li key={projectKey} className="flex items-center gap-3 py-2">
          <span className="min-w-0 flex-1 truncate text-sm font-semibold">{projectKey}</span>
          <RoleSelect
            aria-label={`${projectKey} の権限`}
            value={role}
            disabled={isFixed}
            onChange={askForRole(projectKey)}
            className="w-36"
          />
          <Button
            aria-label={`${projectKey} から外す`}
            disabled={isFixed}
            onClick={() => askForEnd(projectKey)}
            icon={<UserMinus className="size-3.5" aria-hidden />}
          >
            外す
          </Button>
        </li>
      ))}
    </ul>
  );
}

/**
 * The order of the checks matters: the lack of rights is explained first, then the case of one's
 * own account, and the form comes last. Someone who is both therefore reads the first explanation.
 */
function PasswordTab({ user, isSelf, fields: { password }, setField, ask }: UserTabProps) {
  const askForReset = () =>
    ask({
      title: '初期パスワードを設定しますか？',
      message: `${user.displayName}さんのログインをすべて終了し、初期パスワードを再設定します。本人は次回ログイン時に自分のパスワードへ変更します。`,
      // Wrapped, unlike the other changes, because there is something to do here after the answer
      // has come.
      call: async () => {
        const reply = await quillmark.resetManagedUserPassword({ userId: user.id, password });
        // The password leaves the drawer's fields as soon as it is set. If the request is refused
        // it stays, so that it can be tried again without typing.
        if (reply.ok) setField({ password: '' });
        // Handed on so that the caller of `call` sees the outcome, as it does with the other
        // changes.
        return reply;
      },
      notice: '初期パスワードを設定しました。IDと初期パスワードを本人に個別に伝えてください。',
    });
  return (
    <Topic title="パスワード設定">
      {!user.canManageCredentials ? (
        <Explanation>ログイン設定を管理するには、このユーザーの全参加プロジェクトで管理者権限が必要です。</Explanation>
      ) : isSelf ? (
        <Explanation>自分のパスワードは「設定 → ログインとパスワード」で設定・変更できます。</Explanation>
      ) : (
        <AskForm onAsk={askForReset}>
          <Field
            label="初期パスワード"
            hint="12〜128文字で設定してください。本人は初回ログイン時に変更します。既存のパスワードは表示できません。"
            className="w-full"
          >
            <TextField
              type="password"
              required
              minLength={PASSWORD_MIN}
              maxLength={128}
              autoComplete="new-password"
              value={password}
              onChange={(event) => setField({ password: event.target.value })}
            />
          </Field>
          <Button type="submit" tone="accent" disabled={password.length < PASSWORD_MIN}>
            初期パスワードを設定
          </Button>
        </AskForm>
      )}
    </Topic>
  );
}

/**
 * The button is shown even to those who may not use it, but disabled, and the text above gives the
 * reason. Both reasons appear when both apply.
 */
function DeleteTab({ user, isSelf, ask }: UserTabProps) {
  // Brings its own confirmLabel, since the drawer's default wording speaks of a change and not of
  // a deletion.
  const askForDeletion = () =>
    ask({
      title: 'ユーザーを削除しますか？',
      message: `${user.displayName}さんは、すべての端末でログインできなくなります。過去のチケット・コメントの記録は残ります。`,
      call: () => quillmark.deleteManagedUser({ userId: user.id }),
      confirmLabel: '削除する',
    });
  return (
    <Topic title="ユーザーの削除">
      <Explanation>
        削除すると全プロジェクトから利用できなくなります。過去のチケット・コメントの記録は残ります。
        {!user.canManageCredentials && '削除には全参加プロジェクトで管理者権限が必要です。'}
        {isSelf && '自分自身は削除できません。'}
      </Explanation>
      <Button
        tone="danger"
        disabled={!user.canManageCredentials || isSelf}
        onClick={askForDeletion}
        icon={<Trash2 className="size-3.5" aria-hidden />}
      >
        ユーザーを削除
      </Button>
    </Topic>
  );
}

/**
 * The page uses these ids as well, to choose the tab that a drawer opens with.
 */
export type UserTabId = 'basic' | 'projects' | 'password' | 'delete';

/**
 * The Record type demands an entry for each id, so a new tab cannot be forgotten here. The order
 * of the entries is the order of the tabs on screen, since the drawer builds them with
 * Object.entries.
 */
export const USER_TABS: Readonly<Record<UserTabId, { label: string; Body: ComponentType<UserTabProps> }>> = {
  basic: { label: '基本情報', Body: BasicTab },
  projects: { label: 'プロジェクト', Body: ProjectsTab },
  password: { label: 'パスワード', Body: PasswordTab },
  delete: { label: '削除', Body: DeleteTab },
};
