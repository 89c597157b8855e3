/*
 * Turns the readings in the shared usage store into small status bar segments. Each segment takes
 * what it needs from the store itself, so the parent passes no props. Claude and Codex report what
 * is used, and remainingOf turns that into what is left before a meter or a text gets it. The
 * remeasure button stands outside the wrapping box, so it does not wrap away with the others when
 * room is short.
 */
import { RefreshCw } from 'lucide-react';
import { billingRemainingPercent, formatBillingDollars, type GithubBilling } from '#shared/costs/githubBilling';
import {
  type CodexAccountState,
  meterTone,
  Remaining,
  remainingOf,
  remeasureUsage,
  shortAccountName,
  useAiUsageStore,
} from '../agents';
import { Meter, Spinner } from '../kit';
import { ClaudeIcon, formatLocalDateTime, GithubIcon, OpenAiIcon, relativeTime } from '../shell';
import { Segment } from './StatusSegment';
import { claudeFleetSummary, codexWindowLabel } from './usageFigures';

/**
 * What the AI accounts and GitHub Actions have left, at the right end of the free room. A segment that finds
 * none wraps into a line that nobody sees, so that none is cut in two. The empty box at the front lets the first
 * one wrap as well.
 */
export const UsageSegments = () => (
  <>
    <div className="flex h-full min-w-0 flex-1 flex-wrap content-start justify-end overflow-clip *:gap-1 *:px-1.5 before:h-full before:content-['']">
      <ClaudeSegment />
      <CodexSegment />
      <GithubSegment />
    </div>
    <RemeasureSegment />
  </>
);

/**
 * Takes the place of a figure that is missing, so that it is not mistaken for 0%.
 */
const Unknown = () => <span className="opacity-50">--%</span>;

/**
 * Length and tone both come from the share that is left, so a caller has to convert a used
 * percentage first.
 */
const QuotaMeter = ({ label, remaining, className }: { label: string; remaining: number; className: string }) => (
  <Meter label={label} value={remaining} tone={meterTone(remaining)} least={0.03} className={className} />
);

function ClaudeSegment() {
  const store = useAiUsageStore();
  const { claude, claudeBy, claudeLoading, claudeIdentities } = store;
  // The store itself serves as the accounts, because the summary looks up each account's field on
  // it. The lines go into the tooltip, the lowest account into a second segment.
  const { lines, lowest } = claudeFleetSummary(store, claudeIdentities);
  // Each window is compared with null by itself, since a reading may hold one without the other. A
  // plain truth test would also drop 0, which means that nothing is used yet.
  const session = claude && claude.sessionPercent !== null ? remainingOf(claude.sessionPercent) : null;
  const week = claude && claude.weekPercent !== null ? remainingOf(claude.weekPercent) : null;
  const title = [
    `Claude 残り使用量(${claudeBy ? `${claudeBy}さんのMacから共有` : 'このMac'})`,
    ...(lines.length > 0 ? ['', '実装基盤のClaude枠:', ...lines] : []),
  ];
  // The spinner and the dashes appear only without any reading, so an earlier one stays visible
  // while the next is loading.
  return (
    <>
      <Segment title={title.join('\n')}>
        <ClaudeIcon className="size-3" />
        {session !== null && (
          <>
            <QuotaMeter label="Claude 5時間枠の残り" remaining={session} className="w-9" />
            <Remaining percent={session} suffix="5h" />
          </>
        )}
        {week !== null && <Remaining percent={week} suffix="wk" />}
        {!claude && (claudeLoading ? <Spinner className="size-3" /> : <Unknown />)}
      </Segment>
      {lowest && (
        <Segment title={`実装基盤で最も残りが少ないClaude枠: ${lowest.label}`}>
          <span className="opacity-70">基盤 {lowest.label}</span>
          <Remaining percent={lowest.remaining} />
        </Segment>
      )}
    </>
  );
}

/**
 * Without a reading the line gives the stored reason, or 未計測 when there is none. With 70 percent
 * used it says 残30%, followed by the window.
 */
function codexLine({ usage, email, reason }: CodexAccountState, index: number): string {
  const name = shortAccountName(index);
  if (!usage) return `${name}: ${reason ?? '未計測'}`;
  return `${name}${email ? `(${email})` : ''}: 残${remainingOf(usage.usedPercent)}% ${codexWindowLabel(usage)}`;
}

function CodexSegment() {
  const { codexAccounts, codexOrder } = useAiUsageStore();
  // The first slot in the order gets the full figures and the rest become narrow meters. An empty
  // order leaves main undefined, which the optional access below allows for.
  const accounts = codexOrder.map((slot) => ({ slot, ...codexAccounts[slot] }));
  const [main, ...spares] = accounts;
  const usage = main?.usage;
  const captured = usage ? ` / ${formatLocalDateTime(usage.capturedAt)} 時点` : '';
  // A spare without a reading keeps a faint bar of the same width as a meter, so its neighbours
  // hold their places.
  return (
    <Segment title={[`Codex 残り使用量(Cloudflare実測${captured})`, ...accounts.map(codexLine)].join('\n')}>
      <OpenAiIcon className="size-3" />
      {usage ? (
        <>
          <QuotaMeter label="Codexの残り" remaining={remainingOf(usage.usedPercent)} className="w-9" />
          <Remaining percent={remainingOf(usage.usedPercent)} suffix={codexWindowLabel(usage)} />
        </>
      ) : (
        <Unknown />
      )}
      {spares.map((spare, index) =>
        spare.usage ? (
          <QuotaMeter
            key={spare.slot}
            label={`Codex 予備${index + 1}の残り`}
            remaining={remainingOf(spare.usage.usedPercent)}
            className="w-3.5"
          />
        ) : (
          <span key={spare.slot} className="h-1.5 w-3.5 rounded-full bg-track opacity-50" />
        ),
      )}
    </Segment>
  );
}

/**
 * Only a null budget is left out of the text. A budget of 0 is still written.
 */
function billingTitle({ spentDollars, budgetDollars, month, capturedAt }: GithubBilling): string {
  const budget = budgetDollars === null ? '' : ` / 予算${formatBillingDollars(budgetDollars)}`;
  const spent = `使用${formatBillingDollars(spentDollars)}${budget}`;
  return `GitHub Actions 予算残量: ${spent}(${month}月分・毎月1日リセット / ${relativeTime(capturedAt)}取得)`;
}

function GithubSegment() {
  const { billing, billingError } = useAiUsageStore();
  // Null here means either no billing or no percentage to show. The second case falls back to the
  // amount spent. Otherwise the money left stands beside the meter, held at 0: with a budget of 50
  // and 60 spent, the difference of -10 becomes 0.
  const remaining = billing && billingRemainingPercent(billing);
  return (
    <Segment title={billing ? billingTitle(billing) : `GitHub Actions 予算残量(${billingError ?? '未取得'})`}>
      <GithubIcon className="size-3" />
      {!billing && <Unknown />}
      {billing && remaining === null && `${formatBillingDollars(billing.spentDollars)} 使用`}
      {billing && remaining !== null && (
        <>
          <QuotaMeter label="GitHub Actionsの予算の残り" remaining={remaining} className="w-9" />
          <Remaining
            percent={remaining}
            suffix={formatBillingDollars(Math.max((billing.budgetDollars ?? 0) - billing.spentDollars, 0))}
          />
        </>
      )}
    </Segment>
  );
}

function RemeasureSegment() {
  const loading = useAiUsageStore((store) => store.codexLoading);
  const title = loading ? '再計測中…(10秒ほど)' : '使用量を更新(Cloudflareで全枠を再計測)';
  return (
    <Segment title={title} disabled={loading} onClick={remeasureUsage}>
      {loading ? <Spinner className="size-3" /> : <RefreshCw className="size-3" aria-hidden />}
      <span className="sr-only">使用量を更新</span>
    </Segment>
  );
}
