/*
 * Shows the stored conversations as a searchable list and lets people open, delete or start one.
 * The pane filters and sorts the threads from the chat store and hands them to the list, whose
 * rows select a thread in that store directly. Deleting takes two steps: a row reports its id, the
 * pane keeps it and shows a dialog, and the stores change on confirmation. A thread and its unsent
 * draft sit in separate stores, so both are cleared there.
 */
import clsx from 'clsx';
import { Bot, Plus, Search, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { AppSettings } from '#shared/core/settings';
import { qaEnvironmentLabel } from '#shared/voice/environments';
import { Button, ConfirmDialog, EmptyState, IconButton, PaneHeading, SearchField, Spinner } from '../kit';
import { avatarColor, relativeTime, SidePane, useNow } from '../shell';
import { useQaChatStore } from './qaChatStore';
import { useQaDraftStore } from './qaDraftStore';
import { byUpdate, filterQaThreads, type QaThread, threadProjectName } from './questionThreads';

interface QAThreadPaneProps {
  /**
   * Its teamName goes into working out the project name that a row shows.
   */
  settings: AppSettings;
  /** Undefined: not at the moment. */
  onNewChat?: () => void;
}

/** All conversations, and the way to a new one. */
export function QAThreadPane({ settings, onNewChat }: QAThreadPaneProps) {
  const threads = useQaChatStore((store) => store.threads);
  // Kept in this component, so the search is gone when the pane unmounts. The counter sets matches
  // against the total: two hits among five threads read "2 / 5 件".
  const [query, setQuery] = useState('');
  // The id of the thread that waits for confirmation; null means that no dialog is open. Holding
  // the id and not a flag tells the confirm handler what to delete.
  const [deleting, setDeleting] = useState<string | null>(null);
  // toSorted returns a new array, so the store's own list is not reordered during a render. The
  // swapped arguments turn the order of byUpdate round.
  const listed = filterQaThreads(threads, query).toSorted((a, b) => byUpdate(b, a));

  return (
    <SidePane storageKey="qa-thread-pane-width">
      <div className="flex flex-col gap-3 px-4 pt-4 pb-2">
        <PaneHeading eyebrow="SPEC Q&A" icon={<Bot />} title="仕様アシスタント" />
        <p className="text-xs text-mute">コードを読んで根拠つきで回答</p>
        <Button tone="accent" icon={<Plus className="size-3.5" />} disabled={!onNewChat} onClick={onNewChat}>
          新しいチャット
        </Button>
        <SearchField
          label="質問履歴を検索"
          placeholder="質問履歴を検索"
          clearLabel="履歴検索をクリア"
          query={query}
          onChange={setQuery}
        />
        <p className="flex justify-between text-xs text-mute">
          最近の会話
          <span className="tabular-nums">
            {listed.length} / {threads.length} 件
          </span>
        </p>
      </div>
      <div className="scroll-area min-h-0 flex-1 pb-2 pl-2.5">
        {listed.length === 0 ? (
          <EmptyState
            icon={<Search />}
            title="一致する会話がありません"
            action={<Button onClick={() => setQuery('')}>検索を解除</Button>}
          />
        ) : (
          <ThreadList threads={listed} chosenProject={settings.teamName} onDelete={setDeleting} />
        )}
      </div>
      {deleting !== null && (
        <ConfirmDialog
          title="このスレッドを削除しますか?"
          message="このスレッドの質問と回答がこの端末から削除されます。"
          confirmLabel="削除する"
          tone="danger"
          onCancel={() => setDeleting(null)}
          onConfirm={() => {
            // The id is still needed by both store calls, so the dialog is closed after them.
            useQaChatStore.getState().deleteThread(deleting);
            // Without this, the unsent text and pictures would stay in the draft store under an id
            // that no thread has any more.
            useQaDraftStore.getState().clearComposer(deleting);
            setDeleting(null);
          }}
        />
      )}
    </SidePane>
  );
}

interface ThreadListProps {
  threads: readonly QaThread[];
  /**
   * Handed to threadProjectName together with each thread, to settle the name and the colour of
   * its row.
   */
  chosenProject: string;
  /**
   * Asks for a deletion and does not carry it out: the pane opens its dialog with this id.
   */
  onDelete(id: string): void;
}

function ThreadList({ threads, chosenProject, onDelete }: ThreadListProps) {
  const activeThreadId = useQaChatStore((store) => store.activeThreadId);
  // The row of this thread shows a spinner in place of the delete button, so a conversation cannot
  // be deleted from the list while its answer is being written.
  const busyThreadId = useQaChatStore((store) => store.busyThreadId);
  // Read once for the whole list, so that the relative times of all rows are measured from the
  // same moment.
  const now = useNow();
  return (
    <ul className="flex flex-col gap-0.5">
      {threads.map((thread) => (
        <li key={thread.id} className="group relative">
          <ThreadButton
            thread={thread}
            project={threadProjectName(thread, chosenProject)}
            current={thread.id === activeThreadId}
            now={now}
          />
          {thread.id === busyThreadId ? (
            <span role="img" aria-label="回答を作成中" className="absolute top-2.5 right-2.5 text-accent">
              <Spinner className="size-3.5" />
            </span>
          ) : (
            <IconButton
              label="スレッドを削除"
              onClick={() => onDelete(thread.id)}
              className="absolute top-1 right-1 opacity-0 group-hover:opacity-100 focus-visible:opacity-100"
            >
              <Trash2 className="size-3.5" />
            </IconButton>
          )}
        </li>
      ))}
    </ul>
  );
}

interface ThreadButtonProps {
  thread: QaThread;
  project: string;
  /**
   * False is turned into undefined for aria-current, which drops the attribute; React would
   * otherwise write out the text "false".
   */
  current: boolean;
  now: number;
}

/**
 * The list lays the delete button or spinner over this button as a sibling, since buttons must not
 * be nested; the right padding of the title keeps its text clear of them. The message count
 * appears from one upwards: three messages add " · 3件", an empty thread adds nothing. The negative
 * outline offset draws the focus ring inside the row.
 */
const ThreadButton = ({ thread, project, current, now }: ThreadButtonProps) => (
  <button
    type="button"
    aria-current={current || undefined}
    onClick={() => useQaChatStore.getState().selectThread(thread.id)}
    className={clsx(
      'flex w-full cursor-pointer flex-col gap-1 rounded-lg px-2.5 py-2 text-left outline-offset-[-2px]',
      current ? 'bg-accent/12' : 'hover:bg-hover',
    )}
  >
    <span className={clsx('w-full truncate pr-7 text-sm', current && 'font-semibold')}>{thread.title}</span>
    <span className="flex w-full min-w-0 items-center gap-2 text-xs text-mute">
      <span title={thread.repoSlug ?? undefined} className="flex min-w-0 items-center gap-1.5">
        <span aria-hidden style={{ background: avatarColor(project) }} className="size-2 shrink-0 rounded-full" />
        <span className="truncate">{project}</span>
      </span>
      <span title="実データの参照環境（未接続）" className="shrink-0">
        {qaEnvironmentLabel(thread.environment)}
      </span>
      <span className="ml-auto shrink-0 tabular-nums">
        {relativeTime(thread.updatedAt, now)}
        {thread.messages.length > 0 && ` · ${thread.messages.length}件`}
      </span>
    </span>
  </button>
);
