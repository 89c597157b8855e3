/*
 * Shows one integration test case in a dialog, joining two sources that may each be missing: the
 * judged result and the entry from the unit's spec. The result decides the badge, icon, details
 * and notes, while the spec supplies the described fields. Sections without content are left out,
 * and a fallback text appears when there is neither a spec entry nor a detail or note and the spec
 * has stopped loading. The dialog keeps no state of its own, so whatever it shows follows from its
 * props. The buttons that lead elsewhere close it before they hand over to the caller's callback.
 */
import { CircleCheck, CircleQuestionMark, CircleX, ExternalLink, type LucideIcon, Play } from 'lucide-react';
import type { ReactNode } from 'react';
import type { IntegrationCase, TestUnit } from '#shared/tests/records';
import { Badge, Button, Dialog, Loading, Tooltip } from '../kit';
import { BulletLines, MissingScreenshot, Screenshot } from './CaseParts';
import { SpecButton } from './SpecButton';
import type { SpecCase } from './specCases';

/**
 * How a verdict looks: label and tone go to the badge, icon and iconColor to the mark beside the
 * title.
 */
interface VerdictStyle {
  label: string;
  tone: 'success' | 'danger' | 'warning';
  icon: LucideIcon;
  iconColor: string;
}

/**
 * Keyed by the verdict type, so a new verdict fails to compile until it gets a style here. The
 * unknown entry also serves cases that have no result at all, which is why its label covers both
 * unconfirmed and not yet run.
 */
const VERDICT_STYLE: Readonly<Record<IntegrationCase['verdict'], VerdictStyle>> = {
  ok: { label: 'OK', tone: 'success', icon: CircleCheck, iconColor: 'text-success' },
  ng: { label: 'NG', tone: 'danger', icon: CircleX, iconColor: 'text-danger' },
  unknown: { label: '未確認・未実施', tone: 'warning', icon: CircleQuestionMark, iconColor: 'text-warning' },
};

/**
 * The two halves are independent: a case may have a result without a spec entry, or the reverse.
 * Code that reads case_ or spec has to allow for null in either.
 */
interface CaseTarget {
  unit: TestUnit;
  /** Null for a case that has no result yet. */
  case_: IntegrationCase | null;
  /** The case as the unit's spec has it, once it is found there. */
  spec: SpecCase | null;
}

interface CaseDetailModalProps {
  target: CaseTarget;
  /** The spec is still on its way. */
  specLoading: boolean;
  /** A picture without `src` did not come with the result. */
  screenshots: readonly { name: string; src: string | null }[];
  /** Opens the run that judged the case. Null: nobody knows which. */
  onOpenRun: (() => void) | null;
  /**
   * Receives the unit, unlike onOpenRun and onRunCase, which take no arguments and so must already
   * be bound to the right case by the caller.
   */
  onOpenSpec(unit: TestUnit): void;
  /** Null: the case can't be run from here. */
  onRunCase: (() => void) | null;
  /**
   * Greys out the run button but leaves it in place, whereas a null onRunCase removes it.
   */
  runDisabled: boolean;
  onClose(): void;
}

/** One case: what it tests, how it came out, and where to go from there. */
export function CaseDetailModal(props: CaseDetailModalProps) {
  const { target, specLoading, screenshots, onOpenRun, onOpenSpec, onRunCase, runDisabled, onClose } = props;
  const { unit, case_, spec } = target;
  // A null case_ makes the lookup fall back to unknown, so the destructuring has a style to read
  // even before the first run.
  const { label, tone, icon: Icon, iconColor } = VERDICT_STYLE[case_?.verdict ?? 'unknown'];
  // The name stored with the result wins over the title in the spec; the generic word is left for
  // when neither is there.
  const title = case_?.name ?? spec?.title ?? 'テストケース';
  // Missing parts drop out before joining, so no stray slash is left. A unit named Login with spec
  // number 3 and no result gives "Login / No.3"; once there is a result, its caseId follows as a
  // third part.
  const subtitle = [unit.name, spec && `No.${spec.no}`, case_?.caseId].filter(Boolean).join(' / ');
  /** The dialog goes first, so that what opens next is not under it. */
  const leaveFor = (next: () => void) => () => {
    // The callback in next was captured at render time, so it still runs even if closing makes the
    // caller drop its target.
    onClose();
    next();
  };

  return (
    <Dialog
      title={
        <span className="flex items-start gap-2">
          <Icon aria-hidden className={`mt-1 size-4 shrink-0 ${iconColor}`} />
          <span className="min-w-0">{title}</span>
        </span>
      }
      subtitle={<span className="font-mono">{subtitle}</span>}
      width="medium"
      onClose={onClose}
    >
      <div className="flex flex-col gap-3">
        <div className="flex flex-wrap items-center gap-2">
          <Badge tone={tone}>判定: {label}</Badge>
          {case_ && case_.route !== null && (
            <span className="font-mono text-xs text-mute wrap-anywhere">{case_.route}</span>
          )}
          <div className="ml-auto flex flex-wrap gap-2">
            {onRunCase && (
              <Tooltip text="このケース1件だけをテスト実行します">
                <Button
                  size="small"
                  disabled={runDisabled}
                  icon={<Play aria-hidden className="size-3.5" />}
                  onClick={leaveFor(onRunCase)}
                >
                  このケースだけ実行
                </Button>
              </Tooltip>
            )}
            {onOpenRun && (
              <Tooltip text="この判定の元になった実行の結果全体(他ケースを含む)を開きます">
                <Button
                  size="small"
                  icon={<ExternalLink aria-hidden className="size-3.5" />}
                  onClick={leaveFor(onOpenRun)}
                >
                  実行結果を開く
                </Button>
              </Tooltip>
            )}
            <SpecButton unit={unit} tooltip="" onOpen={() => leaveFor(() => onOpenSpec(unit))()}>
              仕様書の全文を見る
            </SpecButton>
          </div>
        </div>
        {spec && spec.fields.length > 0 && (
          <Section title="テスト内容(仕様書)">
            <dl className="flex flex-col gap-2">
              {spec.fields.map((field) => (
                <div key={field.label}>
                  <dt className="text-xs text-mute">{field.label}</dt>
                  <dd className="wrap-anywhere whitespace-pre-line">{field.value.replace(/<br\s*\/?>/gi, '\n')}</dd>
                </div>
              ))}
            </dl>
          </Section>
        )}
        {case_ && case_.details.length > 0 && (
          <Section title={case_.verdict === 'ng' ? '検出内容' : '確認できなかった理由'}>
            <BulletLines lines={case_.details} />
          </Section>
        )}
        {case_ && case_.notes.length > 0 && (
          <Section title="補足">
            <BulletLines lines={case_.notes} className="text-mute" />
          </Section>
        )}
        {screenshots.length > 0 && (
          <Section title="スクリーンショット">
            <div className="flex flex-col items-start gap-2">
              {screenshots.map(({ name, src }, index) =>
                src === null ? (
                  <MissingScreenshot key={name} name={name} />
                ) : (
                  <Screenshot
                    key={name}
                    src={src}
                    alt={`${title} のスクリーンショット ${index + 1}`}
                    caption={title}
                    className="w-full"
                  />
                ),
              )}
            </div>
          </Section>
        )}
        {!spec && specLoading && <Loading label="仕様書からテスト内容を読み込み中…" />}
        {!spec && !specLoading && !case_?.details.length && !case_?.notes.length && (
          <p className="text-sm leading-relaxed text-mute">
            このケースの詳しい内容は取得できませんでした(仕様書に該当行が見つかりません)。
            仕様書の全文からご確認ください。
          </p>
        )}
      </div>
    </Dialog>
  );
}

/**
 * As a const it is not hoisted, yet it may stand below its use because the modal reads it while
 * rendering, after the module has been evaluated.
 */
const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="rounded-card border border-line bg-raised px-4 py-3 text-sm leading-relaxed">
    <h3 className="mb-1.5 text-xs">{title}</h3>
    {children}
  </section>
);
