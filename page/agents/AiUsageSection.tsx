/*
 * Lays out the remaining quota of the automation's accounts: a panel that starts a new
 * measurement, then a group for Claude Code and one for Codex. The parts pass nothing to each
 * other; the panel and both lists read the same usage store, so a new measurement shows up in the
 * cards through it. Claude cards can just be read, while the Codex list also takes new credentials
 * and a new order.
 */
import { RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { Badge, Button } from '../kit';
import { ClaudeIcon, OpenAiIcon, useNow } from '../shell';
import { AccountCards } from './AccountCard';
import { useAiUsageStore } from './aiUsageStore';
import { ClaudeAccountCard } from './ClaudeAccountCard';
import { CodexAccountList } from './CodexAccountList';
import { CLAUDE_ACCOUNTS } from './claudeAccounts';
import { accountName } from './figures';

/** What the accounts have left with which the automation works, and the credentials of those that people provide. */
export function AiUsageSection() {
  // Every card tells how long ago something was.
  useNow();
  return (
    <div className="flex flex-col gap-6">
      <Measurement />
      <UsageGroup
        icon={<ClaudeIcon />}
        title="Claude Code"
        count={5}
        description="5時間枠と週間枠を表示します。番号はパイプラインが実際に使う順番です。"
      >
        <ClaudeAccounts />
      </UsageGroup>
      <UsageGroup
        icon={<OpenAiIcon />}
        title="Codex"
        count={4}
        description="レビュー・ブラウザ確認で使うフォールバック順です。枠は特定の人に固定せず、「再ログインして登録」（ブラウザでChatGPTにログインするだけ。Codex CLIは不要）または「auth.jsonを登録」（ファイル選択か貼り付け）で登録した認証がそのままその枠になり、Cloudflareへ登録して即時に計測します。"
      >
        <CodexAccountList />
      </UsageGroup>
    </div>
  );
}

/**
 * The button shows as busy for as long as the store reports a running measurement. The store's
 * note, when there is one, appears in a status region so that screen readers announce it.
 */
function Measurement() {
  const { codexLoading, cloudflareRefreshNote, refreshCodex } = useAiUsageStore();
  return (
    <div className="flex flex-wrap items-center gap-x-6 gap-y-3 rounded-card bg-hover p-4">
      <div className="min-w-72 flex-1 text-xs leading-relaxed text-mute">
        <p className="text-sm font-semibold text-ink">9アカウントの残量をまとめて確認</p>
        <p>Claude Code 5件とCodex 4件をCloudflareが毎時計測します。Codexは主アカウントから順にフォールバックします。</p>
        <p>「Cloudflareで再計測」で今の残量を取り直せます（連続実行は5分に1回まで）。</p>
        {cloudflareRefreshNote && (
          <p role="status" className="mt-1 text-warning">
            {cloudflareRefreshNote}
          </p>
        )}
      </div>
      <Button busy={codexLoading} onClick={refreshCodex} icon={<RefreshCw className="size-3.5" aria-hidden />}>
        {codexLoading ? '再計測中…（10秒ほど）' : 'Cloudflareで再計測'}
      </Button>
    </div>
  );
}

interface UsageGroupProps {
  icon: ReactNode;
  title: string;
  /**
   * Written by the caller, not counted from the children, so it has to change along with the
   * accounts. The text in Measurement repeats the same 5 and 4, and their sum 9.
   */
  count: number;
  description: string;
  children: ReactNode;
}

const UsageGroup = ({ icon, title, count, description, children }: UsageGroupProps) => (
  <section aria-label={title} className="flex flex-col gap-3">
    <header>
      <h3 className="flex items-center gap-2 text-base">
        {icon}
        {title}
        <Badge>{count}アカウント</Badge>
      </h3>
      <p className="text-xs leading-relaxed text-mute">{description}</p>
    </header>
    {children}
  </section>
);

/**
 * The cards keep the fixed sequence of CLAUDE_ACCOUNTS, and their names follow that too. The order
 * of use shows in the badge alone: a secret at index 2 of claudeOrder gets 3, while a missing one
 * gives -1 + 1 = 0, which becomes null and hides the badge.
 */
function ClaudeAccounts() {
  const store = useAiUsageStore();
  return (
    <AccountCards>
      {CLAUDE_ACCOUNTS.map(({ field, secretName }, index) => (
        <li key={field}>
          <ClaudeAccountCard
            name={accountName(index)}
            usage={store[field]}
            identities={store.claudeIdentities}
            priority={store.claudeOrder.indexOf(secretName) + 1 || null}
          />
        </li>
      ))}
    </AccountCards>
  );
}
