/*
 * Presents a finished run as a header with target and log link, followed by a panel for each
 * tested unit. `RunResultView` matches the units of the result with the current catalogue and
 * passes the run's screenshots down. `UnitResult` splits the cases by verdict: failed ones are
 * laid out in full, while unconfirmed and passed ones sit in closed folds. Names and verdicts come
 * from the result itself, so a unit that has left the catalogue is still shown.
 */
import { ChevronRight, CircleCheck, CircleX, ExternalLink } from 'lucide-react';
import type { ReactNode } from 'react';
import type {
  IntegrationCase,
  IntegrationRunResult,
  IntegrationUnitResult,
  TestManifest,
  TestUnit,
} from '#shared/tests/records';
import { buttonLook, Card, EmptyState, Panel } from '../kit';
import { BulletLines, MissingScreenshot, Screenshot } from './CaseParts';
import { type FindingIssues, linkedNgCases } from './findings';
import { SpecButton } from './SpecButton';

interface RunResultViewProps {
  scopeLabel: string;
  /**
   * Null leaves out the time and its slash, so the line begins with the target.
   */
  createdAt: string | null;
  result: IntegrationRunResult;
  /**
   * Needed just for opening a unit's spec. Without it the results still show, but the spec buttons
   * are gone.
   */
  manifest: TestManifest | null;
  findingIssues: FindingIssues;
  onOpenSpec(unit: TestUnit): void;
}

/** What a run found, unit by unit: first what is wrong. */
export function RunResultView(props: RunResultViewProps) {
  // The creation time is formatted in Japanese style but in the time zone of the viewer's machine,
  // so the same run can read differently elsewhere.
  const { scopeLabel, createdAt, result, manifest, findingIssues, onOpenSpec } = props;
  return (
    <div className="mx-auto flex max-w-240 flex-col gap-6 px-6 py-6">
      <header className="flex items-start gap-4">
        <div className="theme-page-heading min-w-0">
          <h1 className="text-xl wrap-anywhere">{scopeLabel}</h1>
          <p className="mt-1 text-xs text-mute wrap-anywhere">
            {createdAt && `${new Date(createdAt).toLocaleString('ja-JP')} / `}対象:{' '}
            <span className="font-mono">{result.target}</span>
          </p>
        </div>
        {result.runUrl !== null && (
          <a
            href={result.runUrl}
            target="_blank"
            rel="noreferrer"
            className={`${buttonLook('plain', 'small')} ml-auto`}
          >
            <ExternalLink aria-hidden className="size-3.5" />
            実行ログ
          </a>
        )}
      </header>
      {result.units.length === 0 && (
        <Card>
          <EmptyState title="判定されたケースはありません" />
        </Card>
      )}
      {result.units.map((unit) => (
        <UnitResult
          key={unit.unitId}
          result={unit}
          pictures={result.screenshotData}
          unit={manifest?.units.find(({ id }) => id === unit.unitId)}
          findingIssues={findingIssues}
          onOpenSpec={onOpenSpec}
        />
      ))}
    </div>
  );
}

interface UnitResultProps extends Pick<RunResultViewProps, 'findingIssues' | 'onOpenSpec'> {
  result: IntegrationUnitResult;
  /**
   * Image sources by screenshot file name, shared by all units of the run.
   */
  pictures: Readonly<Record<string, string>>;
  /** The unit as the catalogue has it now. */
  unit: TestUnit | undefined;
}

/**
 * Empty groups are left out of the panel body, but their zero still appears in the counts of the
 * title row. `unit` is undefined when the catalogue isn't there or no longer has this id, and then
 * the spec button is missing.
 */
function UnitResult({ result, pictures, unit, findingIssues, onOpenSpec }: UnitResultProps) {
  const { unitName, cases } = result;
  // Failed cases come from the helper that takes the finding issues into account, not from a plain
  // verdict filter like the two below. The ✗ count and the cards use this same list, so they agree
  // with each other.
  const ng = linkedNgCases(cases, findingIssues);
  // Notes are joined to the name in the fold, as in "name: a / b". A case without notes shows its
  // name alone, with no trailing colon.
  const unknown = cases.filter(({ verdict }) => verdict === 'unknown');
  const ok = cases.filter(({ verdict }) => verdict === 'ok');
  return (
    <Panel
      title={<span className="text-base">{unitName}</span>}
      actions={
        <>
          <p className="font-mono text-sm tabular-nums">
            <span className="text-success">✓{ok.length}</span>{' '}
            <span className={ng.length > 0 ? 'font-bold text-danger' : 'text-mute'}>✗{ng.length}</span>{' '}
            <span className={unknown.length > 0 ? 'text-warning' : 'text-mute'}>?{unknown.length}</span>
          </p>
          {unit && (
            <SpecButton unit={unit} tooltip="このテストの内容(仕様書)を見る" onOpen={onOpenSpec}>
              テスト内容
            </SpecButton>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-2">
        {ng.map((entry) => (
          <FailedCase key={entry.caseId} entry={entry} pictures={pictures} />
        ))}
        {unknown.length > 0 && (
          <Fold title={<span className="text-warning">未確認 {unknown.length} 件(環境要因などで判定できず)</span>}>
            <BulletLines
              lines={unknown.map(({ name, notes }) => (notes.length > 0 ? `${name}: ${notes.join(' / ')}` : name))}
            />
          </Fold>
        )}
        {ok.length > 0 && (
          <Fold
            title={
              <span className="inline-flex items-center gap-1.5">
                <CircleCheck aria-hidden className="size-3.5 text-success" />
                問題なし {ok.length} 件
              </span>
            }
          >
            <BulletLines lines={ok.map(({ name }) => name)} className="columns-2 gap-6 [&>li]:break-inside-avoid" />
          </Fold>
        )}
      </div>
    </Panel>
  );
}

/**
 * The route, details and screenshots are each left out when there are none, so a failed case may
 * be no more than its name.
 */
function FailedCase({ entry, pictures }: { entry: IntegrationCase; pictures: Readonly<Record<string, string>> }) {
  const { name, route, details, screenshots } = entry;
  return (
    <Card className="border-danger/50!">
      <div className="flex items-start gap-2">
        <CircleX aria-label="NG" className="mt-0.5 size-4 shrink-0 text-danger" />
        <h3 className="min-w-0 flex-1 text-sm wrap-anywhere">{name}</h3>
        {route !== null && <span className="max-w-1/2 font-mono text-xs text-mute wrap-anywhere">{route}</span>}
      </div>
      {details.length > 0 && <BulletLines lines={details} className="mt-2 pl-6 text-sm leading-relaxed" />}
      {screenshots.length > 0 && (
        <div className="mt-3 flex flex-wrap items-start gap-2 pl-6">
          {screenshots.map((file) => {
            // A case lists file names, and the image may not have come with the result. A
            // placeholder with the file name then takes its place, so people can tell that a
            // picture existed.
            const src = pictures[file];
            return src ? (
              <Screenshot
                key={file}
                src={src}
                alt={`${name} のスクリーンショット`}
                caption={name}
                className="h-28 w-44 object-cover object-top"
              />
            ) : (
              <MissingScreenshot key={file} name={file} />
            );
          })}
        </div>
      )}
    </Card>
  );
}

/**
 * Uses the native `details` element, so the browser keeps the open state and handles the keyboard,
 * and no React state is needed. It starts closed. The `group` class lets the arrow turn when the
 * fold opens.
 */
const Fold = ({ title, children }: { title: ReactNode; children: ReactNode }) => (
  <details className="group rounded-card border border-line bg-surface text-sm">
    <summary className="flex min-h-9 cursor-pointer list-none items-center gap-1.5 rounded-[inherit] px-3 font-semibold hover:bg-hover">
      <ChevronRight aria-hidden className="size-3.5 text-mute transition-transform group-open:rotate-90" />
      {title}
    </summary>
    <div className="border-t border-line px-4 py-3 text-mute">{children}</div>
  </details>
);
