/*
 * Draws the input at the foot of a thread and sends what is written there. Text and pictures are
 * kept in the draft store by thread, so each thread has its own unfinished question, while sending
 * and the busy state belong to the chat store. A question goes out only when nothing is being
 * answered or uploaded, the text isn't blank and the project has a repository. The rule for the
 * sending shortcut is shared with the drawer for new conversations.
 */
import { Send, Settings } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { normalizedProjectName } from '#shared/core/registry';
import { qaEnvironmentLabel } from '#shared/voice/environments';
import { QA_MAX_IMAGES, QUESTION_MAX } from '#shared/voice/questions';
import { Button, Fields, isComposing, TextArea } from '../kit';
import { QuestionPictures } from './QuestionPictures';
import { useQaChatStore } from './qaChatStore';
import { useComposerDraft, useQaDraftStore } from './qaDraftStore';
import type { QuestionTarget } from './questionTarget';

/** Enter alone adds a line, and belongs to the conversion while there is one. */
export const sendsQuestion = (event: KeyboardEvent): boolean =>
  event.key === 'Enter' && (event.metaKey || event.ctrlKey) && !isComposing(event.nativeEvent);

interface QAComposerProps {
  threadId: string;
  target: QuestionTarget;
  onOpenSettings(): void;
}

/** Where the next question of a thread is written. */
export function QAComposer({ threadId, target, onOpenSettings }: QAComposerProps) {
  const { teamName, environment, repoSlug } = target;
  // One flag for the whole store and not for this thread: an answer running in another thread
  // blocks sending here too.
  const busy = useQaChatStore((store) => store.busy);
  const { question, images, uploading } = useComposerDraft(threadId);
  // Actions only, so they are read without subscribing. The draft itself comes through the hook
  // above.
  const { setComposerQuestion, removeComposerImage, clearComposer, pasteImage } = useQaDraftStore.getState();
  const canSend = !busy && !uploading && question.trim() !== '' && repoSlug !== null;

  function send() {
    // The shortcut and the button both end here, so the check can't be left to the button's
    // disabled state.
    if (!canSend) return;
    // The text and the addresses are handed over before the draft is cleared. This call names no
    // thread, whereas clearing does.
    useQaChatStore.getState().ask(
      question.trim(),
      images.map(({ assetUrl }) => assetUrl),
    );
    // Clears the draft of this thread only. Those of other threads stay.
    clearComposer(threadId);
  }

  // An upload can fail after the reader has moved to another thread. The error is then dropped,
  // since it would otherwise appear in a conversation it has nothing to do with.
  function reportUpload(error: string) {
    // Read at the moment of the failure, because a value taken while drawing could name a thread
    // that has been left since.
    const { activeThreadId, pushError } = useQaChatStore.getState();
    if (activeThreadId === threadId) pushError(error);
  }

  // The field is locked while an answer runs or the repository is missing. The button is passed as
  // busy in the first case and as disabled only when nothing runs, so the two states stay apart.
  return (
    <footer className="shrink-0 border-t border-line bg-surface px-6 py-3 [@media(height<=700px)]:py-2">
      <div className="mx-auto flex max-w-3xl flex-col gap-2">
        <QuestionPictures
          images={images}
          uploading={uploading}
          onRemove={(assetUrl) => removeComposerImage(threadId, assetUrl)}
        />
        {busy && (
          <p className="text-xs text-mute">回答生成中は新しい質問を送れません(生成中も他のスレッドは閲覧できます)</p>
        )}
        {repoSlug === null && (
          <p className="flex items-center gap-3 text-xs text-warning">
            このプロジェクトの参照リポジトリが未設定のため質問できません。設定で指定してください
            <Button size="small" icon={<Settings className="size-3.5" />} onClick={onOpenSettings}>
              設定を開く
            </Button>
          </p>
        )}
        <Fields busy={busy || repoSlug === null}>
          <TextArea
            aria-label="質問"
            rows={2}
            maxLength={QUESTION_MAX}
            placeholder={`${normalizedProjectName(teamName)} / ${qaEnvironmentLabel(environment)} について質問する`}
            value={question}
            onChange={(event) => setComposerQuestion(threadId, event.target.value)}
            onKeyDown={(event) => {
              // Other keys, and Enter alone, go on to the text field as usual.
              if (sendsQuestion(event)) send();
            }}
            onPaste={(event) => pasteImage(threadId, event, reportUpload)}
            className="resize-none!"
          />
        </Fields>
        <div className="flex items-center justify-between gap-3 text-xs text-mute">
          スクショはコピペで添付(最大{QA_MAX_IMAGES}枚) / ⌘+Enterで送信
          <Button
            tone="accent"
            aria-label="送信"
            title="送信"
            busy={busy}
            disabled={!busy && !canSend}
            icon={<Send className="size-3.5" />}
            onClick={send}
            className="w-8 rounded-full! px-0!"
          />
        </div>
      </div>
    </footer>
  );
}
