/*
 * Describes the sections of the settings as data: an ordered list in which an entry joins an
 * anchor, an icon, two sets of texts and the component that draws the section. The bodies share
 * one props type, the settings form, so that whoever renders the list can treat them alike and
 * pass the same props to all. Bodies that need nothing from the form are wrapped in small
 * components that ignore it. The list is built once, when the module loads, and is read-only by
 * type.
 */
import {
  Bell,
  Gauge,
  GitBranch,
  KeyRound,
  LayoutDashboard,
  type LucideIcon,
  PackageOpen,
  Palette,
  TriangleAlert,
  UserRound,
  Volume2,
} from 'lucide-react';
import type { ComponentType } from 'react';
import { AiUsageSection } from '../agents';
import { AppearanceSettings } from './AppearanceSettings';
import { BoardSettings } from './BoardSettings';
import { GithubTokenPanel } from './GithubTokenPanel';
import { NotificationSettings } from './NotificationSettings';
import { PasswordSettings } from './PasswordSettings';
import { ProfileSettings } from './ProfileSettings';
import { ResetSettings } from './ResetSettings';
import { SetupSettings } from './SetupSettings';
import { SpeechSettings } from './SpeechSettings';
import type { SettingsForm } from './settingsForm';

/**
 * An entry names its section twice, and the two names may differ: the password entry is 「ログイン」 in
 * the menu and 「ログインとパスワード」 over the section. As `id` serves as the anchor, it has to be unique in
 * the list.
 */
interface SettingsSection {
  /** Also the section's anchor. */
  id: string;
  icon: LucideIcon;
  /** In the menu, with a few words on what is there. */
  label: string;
  description: string;
  /** Over the section itself. */
  title: string;
  about: string;
  /**
   * Takes the whole form as props. A component that declares fewer of these props, or none, still
   * fits the type.
   */
  Body: ComponentType<SettingsForm>;
}

/** The page's table of contents. A new panel takes its place here. */
export const SETTINGS_SECTIONS: readonly SettingsSection[] = [
  {
    id: 'profile',
    icon: UserRound,
    label: 'プロフィール',
    description: '名前と担当',
    title: 'プロフィール',
    about: 'この名前が自分の担当・通知対象になります。起票者と作成者にも記録されます',
    Body: ProfileSettings,
  },
  {
    id: 'password',
    icon: KeyRound,
    label: 'ログイン',
    description: 'IDとパスワード',
    title: 'ログインとパスワード',
    about: 'IDでログインし、パスワードは自分で管理します',
    Body: PasswordSettings,
  },
  {
    id: 'appearance',
    icon: Palette,
    label: '外観',
    description: 'テーマ',
    title: 'テーマ',
    about: 'イラスト、カード、見出し、ボタンまで一緒に変わります。クリックで即適用されます',
    Body: AppearanceSettings,
  },
  {
    id: 'board',
    icon: LayoutDashboard,
    label: 'ボード表示',
    description: '完了の表示期間',
    title: 'ボード表示',
    about: '完了・キャンセル列に表示する期間です。取得もこの期間で絞ります',
    Body: BoardSettings,
  },
  {
    id: 'notifications',
    icon: Bell,
    label: '通知',
    description: '受信条件',
    title: '通知',
    about:
      '参加している全プロジェクトで担当のIssueが動いたときにデスクトップ通知でお知らせします。アプリを起動している間だけ届きます',
    Body: NotificationSettings,
  },
  {
    id: 'ticket-speech',
    icon: Volume2,
    label: '音声報告',
    description: 'ステータス変更の読み上げ',
    title: '音声報告',
    about: 'チケットの変更・デプロイ結果・本番環境の新しいエラーを、選んだ声でお知らせします',
    Body: SpeechSettings,
  },
  {
    id: 'ai-usage',
    icon: Gauge,
    label: 'AI使用量',
    description: 'アカウント別の残量',
    title: 'AI使用量',
    about:
      'Claude・Codexのアカウント別の残り使用量です。Cloudflareが毎時計測し、「Cloudflareで再計測」で今の値を取り直せます',
    // The wrapper drops the form's props, so none of them reach the section. It has to stay at
    // module level: a function created during a render would be a new component type each time,
    // and React would remount the section and lose its state.
    Body: () => <AiUsageSection />,
  },
  {
    id: 'github',
    icon: GitBranch,
    label: 'GitHub連携',
    description: 'Actionsなどの個別連携（任意）',
    title: 'GitHub連携',
    about:
      '登録済みプロジェクトのデプロイにはGitHubトークンは不要です。Actionsなどの個別連携を使う場合だけ設定してください。トークンはこの端末だけに暗号化して保存します',
    // Wrapped for the same reason as the AI usage section: the panel is rendered without the
    // form's props.
    Body: () => <GithubTokenPanel />,
  },
  {
    id: 'setup',
    icon: PackageOpen,
    label: 'セットアップ',
    description: '共有と移行',
    title: 'セットアップ',
    about: '共通設定を配布し、認証はメンバーごとに行います。自分のiPhone・iPadもここから連携できます',
    Body: SetupSettings,
  },
  {
    id: 'danger',
    icon: TriangleAlert,
    label: '危険な操作',
    description: 'データ初期化',
    title: '危険な操作',
    about: 'このMacに保存されたtavin-dev-opsのデータをすべて消去します。チケットには影響しません',
    Body: ResetSettings,
  },
];
