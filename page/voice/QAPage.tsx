/*
 * Lays out the question page: the thread list on one side, the active conversation with its
 * header, target selector, messages and composer on the other, and a drawer for a new chat on top
 * when it is open. The active thread and the settings are resolved into one target, which header,
 * selector, conversation and composer share. Conversations and unsent drafts live in two stores
 * joined by thread id, so whatever opens a new thread here has to update both, in order. The two
 * handlers work on the stores directly and the page re-renders from its subscriptions.
 */
import { MessageSquare, TriangleAlert } from 'lucide-react';
import { normalizedProjectName } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import { type QaEnvironment, qaEnvironmentLabel } from '#shared/voice/environments';
import { Button } from '../kit';
import { avatarColor } from '../shell';
import { NewChatDrawer, type NewQuestion } from './NewChatDrawer';
import { QAComposer } from './QAComposer';
import { QAConversation } from './QAConversation';
import { QAThreadPane } from './QAThreadPane';
import { QaTargetSelector } from './QaTargetSelector';
import { activeThread, useQaChatStore } from './qaChatStore';
import { useComposerDraft, useQaDraftStore } from './qaDraftStore';
import { type QuestionTarget, targetOf } from './questionTarget';

interface QAPageProps {
  settings: AppSettings;
  onOpenSettings(): void;
}

/** Where people ask how a product works, and an agent reads its code to answer. */
export function QAPage({ settings, onOpenSettings }: QAPageProps) {
  // The composer below uses this thread's id as its key, so it is mounted afresh when another
  // thread becomes active and no local state leaks from one conversation into the next.
  const thread = useQaChatStore(activeThread);
  const busy = useQaChatStore((store) => store.busy);
  // The upload belongs to this thread's draft. Until it ends, the new-chat button and the target
  // selector are off, so that the draft is not moved to another thread id halfway through.
  const { uploading } = useComposerDraft(thread.id);
  const isNewChatOpen = useQaDraftStore((store) => store.newChat.open);
  // Taken without a subscription, since actions are called and not displayed. That holds as long
  // as the store does not swap these functions at run time.
  const { openNewChat, closeNewChat } = useQaDraftStore.getState();
  // Worked out on each render and not kept in state, so it follows a switch of thread as well as a
  // change in the settings.
  const target = targetOf(thread, settings);

  return (
    <div className="flex h-full min-w-0">
      <QAThreadPane settings={settings} onNewChat={uploading ? undefined : () => openNewChat(target.teamName)} />
      <section aria-label={thread.title} className="flex min-w-0 flex-1 flex-col">
        <ConversationHeader
          title={thread.title}
          target={target}
          defaultRepo={settings.repoSlug}
          onOpenSettings={onOpenSettings}
        />
        {/* In a low window the conversation needs the room. */}
        <div className="shrink-0 border-b border-line bg-surface px-6 py-2.5 [@media(height<=700px)]:py-1.5">
          <QaTargetSelector
            settings={settings}
            teamName={target.teamName}
            environment={target.environment}
            disabled={busy || uploading}
            onChange={(teamName, environment) => changeTarget(target, teamName, environment)}
          />
          <p className="mt-1 text-xs text-mute [@media(height<=700px)]:sr-only">
            会話ごとに参照先を保存します。質問済みの会話で変更すると、元の履歴を残して新しい会話を作ります。
          </p>
        </div>
        <QAConversation thread={thread} teamName={target.teamName} userName={settings.userName} />
        <QAComposer key={thread.id} threadId={thread.id} target={target} onOpenSettings={onOpenSettings} />
      </section>
      {isNewChatOpen && (
        <NewChatDrawer
          settings={settings}
          busy={busy}
          initialTeam={target.teamName}
          onClose={closeNewChat}
          onStart={startChat}
        />
      )}
    </div>
  );
}

/** A conversation that has begun keeps its target. What was being typed goes along to the one with the new target. */
function changeTarget(current: QuestionTarget, teamName: string, environment: QaEnvironment | null) {
  // Choosing what is already set must not open another conversation: "qtm" with "dev" on top of
  // "qtm" with "dev" ends here. A difference in either of the two goes on.
  if (teamName === current.teamName && environment === current.environment) return;
  // The old id has to be read before newThread runs, because that call makes another thread the
  // active one.
  const { activeThreadId, newThread } = useQaChatStore.getState();
  newThread(teamName, environment);
  // The state read above is a snapshot and still carries the old id, so the store is asked again
  // for the new one. The draft then moves from the first id to the second.
  useQaDraftStore.getState().moveComposer(activeThreadId, useQaChatStore.getState().activeThreadId);
}

/**
 * The order matters: ask is given no thread id, so the new thread must be in place before it, or
 * the question would land in the conversation that was open. The drawer's draft is reset last,
 * without waiting for the answer.
 */
function startChat({ teamName, environment, question, imageUrls }: NewQuestion) {
  const { newThread, ask } = useQaChatStore.getState();
  newThread(teamName, environment);
  ask(question, imageUrls);
  useQaDraftStore.getState().resetNewChat();
}

interface ConversationHeaderProps {
  title: string;
  target: QuestionTarget;
  /**
   * Serves the tooltip of the warning button, which names the repository that is used for want of
   * one for the project.
   */
  defaultRepo: string | null;
  onOpenSettings(): void;
}

function ConversationHeader({ title, target, defaultRepo, onOpenSettings }: ConversationHeaderProps) {
  // A null repoSlug leaves the reference out of the subtitle. isDefaultRepo decides both the
  // "(既定)" suffix and the button that leads to the settings.
  const { teamName, environment, repoSlug, isDefaultRepo } = target;
  return (
    <header className="flex shrink-0 items-center gap-3 border-b border-line bg-surface px-6 py-2.5 [@media(height<=700px)]:py-1.5">
      <span
        style={{ background: avatarColor(normalizedProjectName(teamName)) }}
        className="flex size-9 shrink-0 items-center justify-center rounded-xl text-white"
      >
        <MessageSquare aria-hidden className="size-4" />
      </span>
      <div className="min-w-0 flex-1">
        <h2 className="truncate text-base leading-snug">{title}</h2>
        <p title={repoSlug ?? undefined} className="truncate text-xs text-mute">
          対象: {normalizedProjectName(teamName)} / {qaEnvironmentLabel(environment)}
          {repoSlug !== null && (
            <>
              {' / 参照先: '}
              <span className="font-mono">{repoSlug}</span>
              {isDefaultRepo && '(既定)'}
            </>
          )}
        </p>
      </div>
      {isDefaultRepo && (
        <Button
          size="small"
          icon={<TriangleAlert className="size-3.5" />}
          title={`プロジェクト「${teamName}」用のリポジトリが未設定のため、既定(${defaultRepo})を参照しています。クリックで設定を開きます`}
          onClick={onOpenSettings}
          className="text-warning!"
        >
          このプロジェクト用の参照先が未設定
        </Button>
      )}
    </header>
  );
}
