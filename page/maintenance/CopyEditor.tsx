import { ArrowRight, Eye } from 'lucide-react';
import { useEffect, useId, useState } from 'react';
import { firstProblem } from '#shared/lib/schema';
import {
  COPY_MODE_LABELS,
  type CopyMode,
  type CopyScope,
  type CreateCopyInput,
  isTreeCopyBlockedTarget,
  listCollectionsInputSchema,
  TREE_COPY_ROOTS,
} from '#shared/maintenance/copies';
import {
  DATA_MAINTENANCE_ENVIRONMENT_LABELS,
  type DataMaintenanceEnvironment,
  PURPOSE_MAX,
  TITLE_MAX,
} from '#shared/maintenance/environments';
import { Button, Card, Checkbox, Field, Fields, Panel, TextArea, TextField } from '../kit';
import { ChoiceCard } from './ChoiceCard';
import { CollectionPicker } from './CollectionPicker';
import { CopyRoute } from './CopyRoute';
import { CopyScopeSwitch } from './CopyScopeSwitch';
import { copyExecutionFor, getDisabledReason } from './copyRules';
import { collectionsKey, useDataCopyStore } from './copyStore';
import { useDataMaintenanceStore } from './maintenanceStore';
import { StepHeading } from './StepHeading';
import { TreeCopyPanel } from './TreeCopyPanel';
import { isMaintenanceTargetConnected } from './targets';

interface CopyEditorProps {
  teamName: string;
  projectKey: string;
  targetEnvironment: DataMaintenanceEnvironment | null;
  onTargetEnvironmentChange(environment: DataMaintenanceEnvironment | null): void;
  busy: boolean;
  onSubmit(input: CreateCopyInput): void;
}

/** Where people put a copy together. Nothing is written before they have seen its preview. */
export function CopyEditor(props: CopyEditorProps) {
  const { teamName, projectKey, targetEnvironment: target, onTargetEnvironmentChange, busy, onSubmit } = props;
  const { editor, collections, collectionsLoading, collectionsError, setEditor, loadCollections } = useDataCopyStore();
  const targets = useDataMaintenanceStore((store) => store.targets);
  const { sourceEnvironment: source, scope, parent, selected } = editor;
  const [formError, setFormError] = useState<string | null>(null);
  /** What was typed and not looked up yet; null when it is the place that is listed. */
  const [typedParent, setTypedParent] = useState<string | null>(null);
  const parentText = typedParent ?? parent;

  const isTree = scope === 'tree';
  const isConnected = isMaintenanceTargetConnected(projectKey, source, targets);
  const entries = source === null ? undefined : collections[collectionsKey(source, parent, teamName)];
  const list = { entries, loading: collectionsLoading, error: collectionsError };
  const isListMissing = !isTree && isConnected && entries === undefined;

  useEffect(() => {
    if (source !== null && isListMissing) loadCollections(teamName, source, parent);
  }, [isListMissing, source, parent, teamName, loadCollections]);

  const disabledReason = getDisabledReason({
    busy,
    projectKey,
    targets,
    targetEnvironment: target,
    editor,
    list,
    parentText,
  });

  function changeScope(wanted: CopyScope) {
    if (wanted === scope) return;
    setFormError(null);
    setEditor({ scope: wanted, selected: wanted === 'tree' ? [...TREE_COPY_ROOTS] : [] });
    if (wanted === 'tree' && target !== null && isTreeCopyBlockedTarget(target)) onTargetEnvironmentChange(null);
  }

  function chooseParent(text: string) {
    setTypedParent(text);
    setFormError(null);
    if (source === null) return;
    const wanted = listCollectionsInputSchema.safeParse({ teamName, environment: source, parent: text });
    if (!wanted.success) {
      setFormError(firstProblem(wanted.error, '親ドキュメントのパスを確認してください'));
      return;
    }
    const chosen = wanted.data.parent;
    setTypedParent(null);
    setEditor({ parent: chosen, selected: [] });
    // One that was not read before is read because it is missing.
    if (collections[collectionsKey(source, chosen, teamName)] || chosen === parent) {
      loadCollections(teamName, source, chosen);
    }
  }

  function submit() {
    if (disabledReason !== null || source === null || target === null) {
      setFormError(disabledReason);
      return;
    }
    setFormError(null);
    const { mode, title, purpose, createTicket, includeAuth } = editor;
    onSubmit({
      teamName,
      sourceEnvironment: source,
      targetEnvironment: target,
      mode,
      scope,
      includeAuth: isTree && includeAuth,
      collections: selected,
      title: title.trim(),
      purpose: purpose.trim(),
      createTicket,
      execution: isTree ? 'async' : copyExecutionFor(selected.length),
    });
  }

  return (
    <div className="flex flex-col gap-4">
      <Fields busy={busy} className="flex min-w-0 flex-col gap-4">
        <CopyRoute
          projectKey={projectKey}
          targets={targets}
          source={source}
          target={target}
          isTree={isTree}
          onSource={(environment) => {
            setFormError(null);
            setEditor({ sourceEnvironment: environment, ...(!isTree && { selected: [] }) });
          }}
          onTarget={(environment) => {
            setFormError(null);
            onTargetEnvironmentChange(environment);
          }}
        />
        <Panel
          aria-label="コピーするコレクション"
          title={
            <StepHeading
              number="02"
              title="データを選ぶ"
              description={
                isTree
                  ? 'マスタ配下・トランザクション配下を、サブコレクションを含めて丸ごとコピーします。'
                  : 'コピーするコレクションを選択します。直下のドキュメントが対象で、サブコレクションは含みません。'
              }
            />
          }
        >
          <div className="flex flex-col gap-4">
            <CopyScopeSwitch scope={scope} onChange={changeScope} />
            {isTree ? (
              <TreeCopyPanel
                roots={selected}
                onRoots={(roots) => setEditor({ selected: roots })}
                includeAuth={editor.includeAuth}
                onIncludeAuth={(includeAuth) => setEditor({ includeAuth })}
                isBlocked={target !== null && isTreeCopyBlockedTarget(target)}
              />
            ) : (
              <CollectionPicker
                source={source}
                isConnected={isConnected}
                parent={parent}
                parentText={parentText}
                onParentText={setTypedParent}
                onParent={chooseParent}
                list={list}
                onReload={() => source !== null && loadCollections(teamName, source, parent)}
                selected={selected}
                onSelect={(paths) => setEditor({ selected: paths })}
              />
            )}
          </div>
        </Panel>
        <CopyRecord source={source} target={target} />
      </Fields>
      <StartBar
        source={source}
        target={target}
        busy={busy}
        disabledReason={disabledReason}
        formError={formError}
        onSubmit={submit}
      />
    </div>
  );
}

interface Route {
  source: DataMaintenanceEnvironment | null;
  target: DataMaintenanceEnvironment | null;
}

const routeLabels = ({ source, target }: Route) => ({
  from: source === null ? 'コピー元を選択' : DATA_MAINTENANCE_ENVIRONMENT_LABELS[source],
  to: target === null ? 'コピー先を選択' : DATA_MAINTENANCE_ENVIRONMENT_LABELS[target],
});

const MODES: readonly { mode: CopyMode; title: string; short: string; text: string }[] = [
  {
    mode: 'upsert',
    title: '上書き・追加',
    short: '上書き・追加',
    text: '同じIDは更新し、新しいデータは追加します。コピー先だけにあるデータは残します。',
  },
  {
    mode: 'replace',
    title: 'コピー元で置き換え',
    short: '置き換え',
    text: 'コピー先をコピー元にそろえます。コピー先だけにあるドキュメントは削除されます。',
  },
];
const shortMode = (mode: CopyMode): string => MODES.find((option) => option.mode === mode)?.short ?? '';

/** How the copy treats what is there already, and how people will find it again. */
function CopyRecord(route: Route) {
  const { mode, scope, title, purpose, createTicket } = useDataCopyStore((store) => store.editor);
  const { setEditor } = useDataCopyStore.getState();
  const name = useId();
  const { from, to } = routeLabels(route);
  const what = scope === 'tree' ? 'マスタ・トランザクションを丸ごと' : 'マスタを';
  return (
    <Panel
      aria-label="依頼の内容"
      title={
        <StepHeading
          number="03"
          title="コピー方法と記録"
          description="コピー先のデータをどう扱うか選び、履歴で見つけやすいタイトルを付けます。"
        />
      }
    >
      <div className="flex flex-col gap-4">
        <div role="radiogroup" aria-label="コピー方法" className="grid grid-cols-2 gap-2">
          {MODES.map((option) => (
            <ChoiceCard
              key={option.mode}
              type="radio"
              name={name}
              aria-label={COPY_MODE_LABELS[option.mode]}
              title={option.title}
              checked={option.mode === mode}
              onChange={() => setEditor({ mode: option.mode })}
            >
              {option.text}
            </ChoiceCard>
          ))}
        </div>
        <Field
          label={
            <>
              タイトル <span className="ml-1 font-normal">必須</span>
            </>
          }
        >
          <TextField
            aria-label="コピーのタイトル"
            maxLength={TITLE_MAX}
            placeholder={`例: ${from}から${to}へ${what}${shortMode(mode)}`}
            value={title}
            onChange={(event) => setEditor({ title: event.target.value })}
          />
        </Field>
        <Field
          label={
            <>
              目的・背景 <span className="ml-1 font-normal">任意・チケットに記録</span>
            </>
          }
        >
          <TextArea
            aria-label="コピーの目的"
            rows={2}
            maxLength={PURPOSE_MAX}
            placeholder="例: 動作確認に必要なマスタを開発環境へ反映するため"
            value={purpose}
            onChange={(event) => setEditor({ purpose: event.target.value })}
          />
        </Field>
        <Checkbox
          checked={createTicket}
          onChange={(checked) => setEditor({ createTicket: checked })}
          hint="「データ保守」ラベルで記録します。自動実装の対象にはなりません。"
        >
          依頼チケットを作る
        </Checkbox>
      </div>
    </Panel>
  );
}

interface StartBarProps extends Route {
  busy: boolean;
  disabledReason: string | null;
  formError: string | null;
  onSubmit(): void;
}

function StartBar({ busy, disabledReason, formError, onSubmit, ...route }: StartBarProps) {
  const { scope, selected, mode } = useDataCopyStore((store) => store.editor);
  const { from, to } = routeLabels(route);
  const helpId = useId();
  return (
    <Card className="flex flex-wrap items-center gap-x-6 gap-y-2">
      <div className="min-w-0 flex-1 basis-80">
        <p className="flex flex-wrap items-center gap-x-1.5 text-sm font-semibold tabular-nums">
          {from}
          <ArrowRight aria-label="から" className="size-3.5 text-accent" />
          {to}・{scope === 'tree' ? `${selected.length}か所を丸ごと` : `${selected.length}件`}
        </p>
        <p className="text-xs text-mute">{shortMode(mode)} / まず差分を確認します</p>
      </div>
      <Button
        tone="accent"
        icon={<Eye aria-hidden className="size-3.5" />}
        aria-describedby={helpId}
        busy={busy}
        disabled={!busy && disabledReason !== null}
        onClick={onSubmit}
      >
        コピーのプレビューを作成
      </Button>
      <p id={helpId} aria-live="polite" className="basis-full text-xs text-mute">
        {disabledReason ?? 'この操作ではまだ書き込みません。次の画面で件数と差分を確認してから適用します。'}
      </p>
      {formError !== null && (
        <p role="alert" className="basis-full text-sm text-danger">
          {formError}
        </p>
      )}
    </Card>
  );
}
