import { Circle, Play } from 'lucide-react';
import type { IntegrationCase } from '#shared/tests/records';
import { IconButton, Spinner } from '../kit';
import { pendingSpecCases, type SpecCase } from './specCases';

interface RunCaseButtonProps {
  /** The name of the case. */
  label: string;
  disabled: boolean;
  onRun(): void;
}

/** Runs one case again. It stands out only on the line at which people look; that line is a `group`. */
export const RunCaseButton = ({ label, disabled, onRun }: RunCaseButtonProps) => (
  <IconButton
    label={`${label} だけ実行`}
    tooltip={`「${label}」だけを実行します`}
    disabled={disabled}
    onClick={onRun}
    className="enabled:opacity-50 enabled:group-hover:opacity-100 enabled:focus-visible:opacity-100 disabled:opacity-25"
  >
    <Play className="size-3.5" />
  </IconButton>
);

/** The cases of a unit's spec as far as they are read. Undefined: nobody asked for them yet. */
export type SpecCaseState = readonly SpecCase[] | 'loading' | 'error' | undefined;

interface SpecCaseListProps {
  state: SpecCaseState;
  /** The cases that have results. */
  judged: readonly Pick<IntegrationCase, 'caseId' | 'verdict'>[] | null;
  label: string;
  onSelect(specCase: SpecCase): void;
}

/** The cases of the spec that nothing has decided yet. */
export function SpecCaseList({ state, judged, label, onSelect }: SpecCaseListProps) {
  if (state === undefined) return null;
  if (state === 'loading') {
    return (
      <p role="status" className="flex items-center gap-2 text-sm text-mute">
        <Spinner className="size-3.5" />
        仕様書からケース一覧を読み込み中…
      </p>
    );
  }
  if (state === 'error') {
    return (
      <p className="text-sm text-mute">
        仕様書からケース一覧を取得できませんでした(「テスト内容」から本文は閲覧できます)
      </p>
    );
  }
  const pending = pendingSpecCases(state, judged ?? []);
  if (pending.length === 0) return null;
  return (
    <div>
      <h4 className="text-xs text-mute">
        {label}({pending.length}件)
      </h4>
      <ul className="scroll-area mt-1 max-h-48">
        {pending.map((specCase) => (
          <li key={specCase.no}>
            <button
              type="button"
              title="テスト内容を見る"
              onClick={() => onSelect(specCase)}
              className="flex min-h-7 w-full cursor-pointer items-start gap-2 rounded-md px-2 py-1 text-left text-sm -outline-offset-2 hover:bg-hover"
            >
              <Circle aria-hidden className="mt-1 size-3 shrink-0 text-mute" />
              <span className="min-w-0 wrap-anywhere">
                <span className="font-mono text-xs">{specCase.no}</span> {specCase.title}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}
