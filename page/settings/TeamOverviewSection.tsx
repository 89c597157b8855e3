/*
 * Shows what belongs to a project, without any control to edit it: repository, agent, platform
 * capabilities and active members. The config is first turned into the stored project name, and
 * that one value feeds both the repository lookup and the capability tests. The rows share one
 * layout, and where the repository, the agent or the members are missing, a short text stands in
 * their place.
 */
import { Bot, Check, CloudCheck, FolderGit2, Info, Minus, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import type { TeamConfig, TeamMemberInfo } from '#shared/accounts/teamConfig';
import {
  cloudflareDeploymentProjectKeyFor,
  cloudflareQaProjectKeyFor,
  isCloudflareNativeExecutionTeam,
  isCloudflareTestCenterTeam,
  qaRepoFor,
  storedProjectName,
} from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import { Badge, Tooltip } from '../kit';
import { UserAvatar } from '../shell';
import { Section } from './Section';

/** What the platform does for a project. */
const CAPABILITIES = [
  {
    label: '自動実装',
    hint: 'ステータスの変更で実装エージェントが起動する',
    isOn: isCloudflareNativeExecutionTeam,
  },
  { label: '結合テスト', hint: 'テストセンターで結合テストを実行できる', isOn: isCloudflareTestCenterTeam },
  { label: '質問', hint: '仕様Q&Aの参照先が登録されている', isOn: cloudflareQaProjectKeyFor },
  { label: 'デプロイ', hint: 'Cloudflare Buildsへ環境反映できる', isOn: cloudflareDeploymentProjectKeyFor },
];

/**
 * The isOn functions in CAPABILITIES needn't return a boolean. Boolean() turns each result into
 * one where the badge is made, so a non-empty key counts as on, and an empty or missing one as
 * off. A new capability needs just an entry there, with a label that differs from the others
 * because it is also the React key.
 */
export function TeamOverviewSection({ config, settings }: { config: TeamConfig; settings: AppSettings }) {
  // A project keeps its repository and its place on the platform when it gets another name.
  const project = storedProjectName(config);
  // The lookup takes the settings as well as the project, so the answer can depend on both. An
  // empty result shows the warning text.
  const repository = qaRepoFor(settings, project);
  // Filtered once for both the list and the count in the label: five members of whom two are
  // inactive give a count of 3 and three entries. With none left, the row says so.
  const members = config.members.filter(({ active }) => active);
  return (
    <Section
      id="overview"
      icon={Info}
      title="概要"
      about="このプロジェクトに紐づくリポジトリ・エージェント・実行基盤・メンバー"
    >
      <dl className="flex flex-col divide-y divide-line">
        <Row icon={<FolderGit2 className="size-4" aria-hidden />} label="リポジトリ">
          {repository ? (
            <span className="font-mono wrap-anywhere">{repository}</span>
          ) : (
            <span className="text-warning">未設定(設定ページのセットアップファイルで登録できます)</span>
          )}
        </Row>
        <Row icon={<Bot className="size-4" aria-hidden />} label="実装エージェント">
          {config.agent?.name ?? (
            <span className="text-mute">専用エージェント無し(委任先はチケットごとに指定します)</span>
          )}
        </Row>
        <Row icon={<CloudCheck className="size-4" aria-hidden />} label="Cloudflare実行基盤">
          {CAPABILITIES.map(({ label, hint, isOn }) => (
            <Capability key={label} label={label} hint={hint} on={Boolean(isOn(project))} />
          ))}
        </Row>
        <Row icon={<Users className="size-4" aria-hidden />} label={`メンバー ${members.length}`}>
          {members.length > 0 ? (
            members.map((member) => <Member key={member.id} member={member} />)
          ) : (
            <span className="text-mute">メンバーがいません</span>
          )}
        </Row>
      </dl>
    </Section>
  );
}

/**
 * The value side has a minimum height equal to the icon box, 28px each at the default text size,
 * so a single line of text sits level with the icon. Several children, such as badges or members,
 * wrap onto more lines.
 */
const Row = ({ icon, label, children }: { icon: ReactNode; label: string; children: ReactNode }) => (
  <div className="flex items-start gap-3 py-2.5 first:pt-0 last:pb-0">
    <dt className="flex w-44 shrink-0 items-center gap-2 text-xs font-semibold text-mute">
      <span className="flex size-7 shrink-0 items-center justify-center rounded-lg bg-accent/10 text-accent">
        {icon}
      </span>
      {label}
    </dt>
    <dd className="flex min-h-7 min-w-0 flex-1 flex-wrap items-center gap-1.5 text-sm">{children}</dd>
  </div>
);

/**
 * The icons carry a label in words, so the state isn't told by colour and shape alone. The hint is
 * given to the tooltip and isn't part of the badge.
 */
const Capability = ({ label, hint, on }: { label: string; hint: string; on: boolean }) => (
  <Tooltip text={hint}>
    <span className="inline-flex">
      <Badge
        tone={on ? 'success' : 'neutral'}
        icon={on ? <Check className="size-3" aria-label="対応" /> : <Minus className="size-3" aria-label="未対応" />}
      >
        {label}
      </Badge>
    </span>
  </Tooltip>
);

/**
 * The ID and the picture's address go to the avatar along with the label. The pill can't grow
 * wider than its row, and a label that doesn't fit is cut.
 */
function Member({ member: { id, name, displayName, avatarUrl } }: { member: TeamMemberInfo }) {
  // A name made of blanks counts as missing: "  " with the display name "Ann" shows "Ann".
  const label = name.trim() || displayName;
  return (
    <span className="inline-flex h-7 max-w-full items-center gap-1.5 rounded-full border border-line bg-surface pr-3 pl-1">
      <UserAvatar name={label} memberId={id} src={avatarUrl} size={20} />
      <span className="truncate">{label}</span>
    </span>
  );
}
