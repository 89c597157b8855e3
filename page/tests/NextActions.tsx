/*
 * Offers up to three reruns, each a button bound to one part of the reruns it is given. A press
 * starts nothing by itself: it hands the button's label and its rerun to onRun. While locked,
 * every button is disabled and the hints tell why.
 */
import { CircleCheck, CircleX, type LucideIcon, Play } from 'lucide-react';
import { Button, Card, Tooltip } from '../kit';
import type { nextReruns, Rerun } from './reruns';

interface NextActionsProps {
  /**
   * Derived from what nextReruns returns, so a change of its shape shows up here as a type error.
   */
  reruns: ReturnType<typeof nextReruns>;
  /** A campaign runs what is left by itself. */
  locked: boolean;
  onRun(label: string, rerun: Rerun): void;
}

/** The tests that people may want to run next. */
export function NextActions({ reruns: { ng, fixed, pending }, locked, onRun }: NextActionsProps) {
  // These counts decide whether a button can be pressed and what its hint says. With 5 failed and
  // 0 fixed cases, the recheck button is there but disabled; with no failed case it is left out,
  // while the rerun of failures stays, disabled. The pending rerun is judged by its scopes instead
  // and shows no count.
  const [ngCount, fixedCount] = [ng.cases.length, fixed.cases.length];
  const byHand = '自動配信の稼働中は手動再実行できません';
  return (
    <Card className="flex flex-wrap items-center gap-x-4 gap-y-3">
      <div className="min-w-56 flex-1">
        <h3 className="text-sm">次のアクション</h3>
        <p className="text-xs text-mute">
          {locked ? '自動配信の稼働中は基盤が再実行を管理します' : '必要なケースだけを選んで時間を短縮'}
        </p>
      </div>
      <div className="flex flex-wrap gap-2">
        {ngCount > 0 && (
          <RerunButton
            label="修正済みを再確認"
            count={fixedCount}
            icon={CircleCheck}
            tone="text-success!"
            disabled={locked || fixedCount === 0}
            hint={
              locked
                ? byHand
                : fixedCount > 0
                  ? `起票チケットが完了になった ${fixedCount} ケースを再実行し、直っていればOKに更新します`
                  : 'NGの起票チケットで完了になったものはまだありません'
            }
            onRun={(label) => onRun(label, fixed)}
          />
        )}
        <RerunButton
          label="NGのみ再実行"
          count={ngCount}
          icon={CircleX}
          tone="text-danger!"
          disabled={locked || ngCount === 0}
          hint={locked ? byHand : ngCount > 0 ? `NGの ${ngCount} ケースだけを再実行します` : 'NGのケースはありません'}
          onRun={(label) => onRun(label, ng)}
        />
        <RerunButton
          label="未実施・未確認を実行"
          icon={Play}
          disabled={locked || pending.scopes.length === 0}
          hint={
            locked
              ? '自動配信が未実施・未確認ケースを順に実行します'
              : pending.scopes.length > 0
                ? '未実施のユニットと未確認のケースだけを実行します'
                : '未実施・未確認のケースはありません'
          }
          onRun={(label) => onRun(label, pending)}
        />
      </div>
    </Card>
  );
}

interface RerunButtonProps {
  label: string;
  /**
   * Left out, the label stands without brackets; a zero is still written as (0).
   */
  count?: number;
  icon: LucideIcon;
  tone?: string;
  /**
   * A disabled button may not report the pointer, so the span around it gives the tooltip
   * something that does.
   */
  disabled: boolean;
  hint: string;
  /**
   * Gets the button's own label back, which lets the caller name the run by the words that were
   * pressed.
   */
  onRun(label: string): void;
}

/** Its tooltip also tells why it can't be pressed. */
const RerunButton = ({ label, count, icon: Icon, tone, disabled, hint, onRun }: RerunButtonProps) => (
  <Tooltip text={hint}>
    <span>
      <Button
        size="small"
        disabled={disabled}
        icon={<Icon aria-hidden className="size-3.5" />}
        onClick={() => onRun(label)}
        className={tone}
      >
        {label}
        {count !== undefined && `(${count})`}
      </Button>
    </span>
  </Tooltip>
);
