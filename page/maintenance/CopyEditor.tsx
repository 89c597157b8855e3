/*
 * Assembles a new copy in three numbered steps and hands the finished input to onSubmit. The draft
 * lives in the copy store, the target environment belongs to the parent component, and parent path
 * text that is typed but not yet accepted stays in local state. The chosen source and parent
 * select a list of collections in the store, and an effect loads that list when it is absent. The
 * draft, list and targets together yield one disabled reason, which the start bar receives and
 * submit checks again.
 */
import { useEffect, useState } from 'react';
import { firstProblem } from '#shared/lib/schema';
import {
  type CopyScope,
  type CreateCopyInput,
  isTreeCopyBlockedTarget,
  listCollectionsInputSchema,
  TREE_COPY_ROOTS,
} from '#shared/maintenance/copies';
import type { DataMaintenanceEnvironment } from '#shared/maintenance/environments';
import { Fields, Panel } from '../kit';
import { CollectionPicker } from './CollectionPicker';
import { CopyRecord } from './CopyRecord';
import { CopyRoute } from './CopyRoute';
import { CopyScopeSwitch } from './CopyScopeSwitch';
import { CopyStartBar } from './CopyStartBar';
import { copyExecutionFor, getDisabledReason } from './copyRules';
import { collectionsKey, useDataCopyStore } from './copyStore';
import { useDataMaintenanceStore } from './maintenanceStore';
import { StepHeading } from './StepHeading';
import { TreeCopyPanel } from './TreeCopyPanel';
import { isMaintenanceTargetConnected } from './targets';

interface CopyEditorProps {
  teamName: string;
  projectKey: string;
  /**
   * Null until a target is chosen, and again after a switch to tree scope has ruled the target
   * out.
   */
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
  // The meaning of selected depends on scope: picked collection paths, or the roots of a tree
  // copy. Paths belong to one source and parent, so a change of either empties them, while tree
  // roots survive a new source.
  const { sourceEnvironment: source, scope, parent, selected } = editor;
  /** What was typed and not looked up, with why it cannot be; null when it is the place that is listed. */
  const [typedParent, setTypedParent] = useState<{ text: string; error?: string } | null>(null);
  // The typed text wins while there is any; otherwise the field shows the parent whose collections
  // are listed.
  const parentText = typedParent?.text ?? parent;

  const isTree = scope === 'tree';
  const isConnected = isMaintenanceTargetConnected(projectKey, source, targets);
  // Lists are kept per source, parent and team, so going back to an earlier place finds its
  // entries again. Undefined counts as not loaded, which differs from a loaded list that is empty.
  const entries = source === null ? undefined : collections[collectionsKey(source, parent, teamName)];
  const list = { entries, loading: collectionsLoading, error: collectionsError };
  // A tree copy needs no list, and a source that is not connected is not asked for one.
  const isListMissing = !isTree && isConnected && entries === undefined;

  // Runs when a list becomes missing or its place changes. A load that ends without entries
  // changes none of these dependencies, so it is not repeated in a loop; the reload action or
  // choosing the parent again starts another try.
  useEffect(() => {
    if (source !== null && isListMissing) loadCollections(teamName, source, parent);
  }, [isListMissing, source, parent, teamName, loadCollections]);

  // Null means the copy can start. The typed text is passed beside the draft so that the rules can
  // also see a parent that was not looked up.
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
    // Choosing the current scope again must not reset the selection below.
    if (wanted === scope) return;
    setEditor({ scope: wanted, selected: wanted === 'tree' ? [...TREE_COPY_ROOTS] : [] });
    // The target is cleared here because a tree copy may not go there, even if it was a valid
    // choice for single collections.
    if (wanted === 'tree' && target !== null && isTreeCopyBlockedTarget(target)) onTargetEnvironmentChange(null);
  }

  // Accepts the typed parent only after validation. Rejected text stays in the field with its
  // error, while the stored parent, its list and the selection remain as they were.
  function chooseParent(text: string) {
    if (source === null) return;
    const wanted = listCollectionsInputSchema.safeParse({ teamName, environment: source, parent: text });
    if (!wanted.success) {
      setTypedParent({ text, error: firstProblem(wanted.error, '親ドキュメントのパスを確認してください') });
      return;
    }
    // The parsed value is used from here on, so the store key and the draft agree on what the
    // schema returned.
    const chosen = wanted.data.parent;
    setTypedParent(null);
    setEditor({ parent: chosen, selected: [] });
    // One that was not read before is read because it is missing.
    if (collections[collectionsKey(source, chosen, teamName)] || chosen === parent) {
      // The effect covers a new place without entries. It would not run for a place that already
      // has them, nor for the same parent whose earlier load brought none, so both are requested
      // here.
      loadCollections(teamName, source, chosen);
    }
  }

  function submit() {
    // The null checks also narrow the types for the input below.
    if (disabledReason !== null || source === null || target === null) return;
    const { mode, title, purpose, createTicket, includeAuth } = editor;
    // The auth choice stays in the draft when the scope changes, so it is masked here for anything
    // but a tree. Trees run async; otherwise the number of selected collections decides.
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
          onSource={(environment) => setEditor({ sourceEnvironment: environment, ...(!isTree && { selected: [] }) })}
          onTarget={onTargetEnvironmentChange}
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
                parentError={typedParent?.error}
                onParentText={(text) => setTypedParent({ text })}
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
      <CopyStartBar source={source} target={target} busy={busy} disabledReason={disabledReason} onSubmit={submit} />
    </div>
  );
}
