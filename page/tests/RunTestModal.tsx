/*
 * Dialog for choosing the units to test and the address to test against. The selection starts from
 * what was saved earlier, and the address from the manifest. Both are kept as local state, and
 * what can really be run is worked out from them on each render. Starting a run saves the choice
 * and hands a request to the parent, which does the actual work. A unit's spec opens in a second
 * modal beside the dialog, so the choices made so far are kept.
 */
import clsx from 'clsx';
import { FlaskConical, Play } from 'lucide-react';
import { useState } from 'react';
import { normalizedProjectName } from '#shared/core/registry';
import type { TestManifest, TestUnit } from '#shared/tests/records';
import { Badge, Button, Checkbox, Dialog, Field, TextField } from '../kit';
import { resolveTestTargetUrl } from './cases';
import { runBudgetNotice } from './runBudget';
import { firstSelection, loadSelectedScopes, saveSelectedScopes, targetUrlOf } from './runChoice';
import { SpecButton } from './SpecButton';
import { SpecViewerModal } from './SpecViewerModal';
import type { RunRequest } from './testStore';

interface RunTestModalProps {
  manifest: TestManifest;
  teamName: string;
  /** Units that this window is testing: they can't be tested twice at once. */
  activeUnitIds: ReadonlySet<string>;
  /**
   * Called when the dialog asks to close. Starting a run doesn't call it from here, so closing
   * after a start is up to the parent.
   */
  onClose(): void;
  onRun(request: RunRequest): void;
}

/** Where people choose what to test, and on which environment. */
export function RunTestModal({ manifest, teamName, activeUnitIds, onClose, onRun }: RunTestModalProps) {
  // The initializer runs once per mount, so a manifest that changes while the dialog is open
  // doesn't reset what people ticked. The address below works the same way.
  const [selection, setSelection] = useState(() => firstSelection(manifest, loadSelectedScopes()));
  const [address, setAddress] = useState(() => resolveTestTargetUrl(manifest));
  const [specUnit, setSpecUnit] = useState<TestUnit | null>(null);
  // Goes through the manifest, so the request follows its order and drops saved ids that it no
  // longer has. With three units selected and one of them already being tested, the footer counts
  // three but two are run.
  const runnable = manifest.units.filter(({ id }) => selection.has(id) && !activeUnitIds.has(id));
  // Null stands for an address that can't be used. It marks the field as invalid and disables the
  // run button, while the typed text stays as it is.
  const targetUrl = targetUrlOf(address);

  function toggle(unitId: string, chosen: boolean) {
    // A copy is needed because React compares state by reference: changing the same set would not
    // cause a new render.
    const next = new Set(selection);
    if (chosen) next.add(unitId);
    else next.delete(unitId);
    setSelection(next);
  }

  function run() {
    // The button is already disabled in this case. The check also narrows the type, so the request
    // below gets a plain address.
    if (targetUrl === null) return;
    const scopes = runnable.map(({ id }) => id);
    // Saves the units that are run, not the whole selection: one that is skipped because it is
    // being tested isn't remembered.
    saveSelectedScopes(scopes);
    onRun({ scopes, scopeNames: runnable.map(({ name }) => name), targetUrl });
  }

  return (
    <>
      <Dialog
        title={
          <span className="flex items-center gap-2">
            <FlaskConical aria-hidden className="size-4 shrink-0 text-accent" />
            結合テストを実行
          </span>
        }
        subtitle={`対象プロジェクト: ${normalizedProjectName(teamName)}`}
        width="medium"
        closeOnEscape={false}
        onClose={onClose}
        footer={
          <>
            <p className="min-w-0 flex-1 text-xs text-mute tabular-nums">
              {selection.size}件選択中 / {runBudgetNotice(runnable, true).text}
            </p>
            <Button
              tone="accent"
              disabled={runnable.length === 0 || targetUrl === null}
              onClick={run}
              icon={<Play aria-hidden className="size-3.5" />}
            >
              テストを実行
            </Button>
          </>
        }
      >
        <fieldset className="min-w-0">
          <legend className="text-xs font-semibold text-mute">テストする機能を選択</legend>
          <div className="mt-2 flex flex-col gap-1.5">
            {manifest.units.map((unit) => (
              <UnitRow
                key={unit.id}
                unit={unit}
                running={activeUnitIds.has(unit.id)}
                chosen={selection.has(unit.id)}
                onToggle={(chosen) => toggle(unit.id, chosen)}
                onOpenSpec={setSpecUnit}
              />
            ))}
          </div>
        </fieldset>
        <Field
          label="対象環境のURL"
          hint="通常はdev環境のまま実行してください(本番環境は指定しないでください)"
          className="mt-5"
        >
          <TextField
            inputMode="url"
            spellCheck={false}
            aria-invalid={targetUrl === null || undefined}
            value={address}
            onChange={(event) => setAddress(event.target.value)}
            className="font-mono"
          />
        </Field>
      </Dialog>
      {specUnit && <SpecViewerModal unit={specUnit} teamName={teamName} onClose={() => setSpecUnit(null)} />}
    </>
  );
}

interface UnitRowProps {
  unit: TestUnit;
  running: boolean;
  chosen: boolean;
  onToggle(chosen: boolean): void;
  onOpenSpec(unit: TestUnit): void;
}

function UnitRow({ unit, running, chosen, onToggle, onOpenSpec }: UnitRowProps) {
  // Either reason locks the checkbox, but the badge tells them apart, and a running unit shows as
  // running even if it isn't enabled. The spec button isn't affected, so people can still read
  // what a locked unit tests.
  const disabled = !unit.enabled || running;
  return (
    <div
      className={clsx(
        'flex items-center gap-2 rounded-lg border pr-2',
        chosen ? 'border-accent/40 bg-accent/10' : 'border-line',
        !disabled && 'hover:border-accent/60',
      )}
    >
      <Checkbox
        checked={chosen}
        disabled={disabled}
        onChange={onToggle}
        hint={unit.description}
        className="flex-1 px-3 py-2! has-disabled:cursor-not-allowed!"
      >
        <span className="inline-flex items-center gap-2 font-semibold">
          {unit.name}
          {running ? <Badge tone="accent">実行中</Badge> : disabled && <Badge>準備中</Badge>}
        </span>
      </Checkbox>
      <SpecButton unit={unit} onOpen={onOpenSpec} />
    </div>
  );
}
