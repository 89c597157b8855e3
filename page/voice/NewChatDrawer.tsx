/*
 * Draws the drawer in which a new conversation is prepared: its project, environment, first
 * question and pictures. The draft lives in the shared draft store under a key of its own, so it
 * outlasts the closing of the drawer, while the upload error is local and goes with it. Typing,
 * pasting and choosing write to the store, and the store's values come back through hooks.
 * Starting hands the finished question to the parent and leaves the draft and the drawer as they
 * are.
 */
import { Send, SquarePen, Trash2, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { qaRepoFor } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import type { QaEnvironment } from '#shared/voice/environments';
import { QA_MAX_IMAGES, QUESTION_MAX } from '#shared/voice/questions';
import { Button, Drawer, Eyebrow, Field, IconButton, TextArea } from '../kit';
import { useWindowWidth } from '../shell';
import { sendsQuestion } from './QAComposer';
import { QaTargetSelector } from './QaTargetSelector';
import { QuestionPictures } from './QuestionPictures';
import { NEW_CHAT_KEY, useComposerDraft, useQaDraftStore } from './qaDraftStore';

/**
 * The width in pixels on a wide window. The ratio takes over below about 587 pixels: a window of
 * 500 gives a drawer of 460.
 */
const WIDTH = 540;
const MAX_RATIO = 0.92;

/**
 * What the parent gets on start: the question is trimmed and not empty, and the project has a
 * repository.
 */
export interface NewQuestion {
  teamName: string;
  environment: QaEnvironment | null;
  question: string;
  imageUrls: string[];
}

interface NewChatDrawerProps {
  settings: AppSettings;
  /** Another answer is on its way. */
  busy: boolean;
  /** The project, unless one was chosen already. */
  initialTeam: string;
  onClose(): void;
  onStart(question: NewQuestion): void;
}

/** Where people choose what a new conversation is about and write its first question. */
export function NewChatDrawer({ settings, busy, initialTeam, onClose, onStart }: NewChatDrawerProps) {
  const { team, environment } = useQaDraftStore((store) => store.newChat);
  const { question, images, uploading } = useComposerDraft(NEW_CHAT_KEY);
  // Taken without subscribing, since these are only actions. The two hooks above redraw the drawer
  // when the draft changes.
  const { updateNewChat, resetNewChat, setComposerQuestion, removeComposerImage, pasteImage } =
    useQaDraftStore.getState();
  const [uploadError, setUploadError] = useState<string | null>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  // The drawer takes the keyboard first, and gives it back where it came from.
  useEffect(() => field.current?.focus(), []);
  const width = Math.min(WIDTH, useWindowWidth() * MAX_RATIO);

  // A project chosen in the draft wins over the one the drawer was opened with, also when it is
  // opened again from elsewhere.
  const teamName = team ?? initialTeam;
  // Null when the project has no repository to read. That hides the line naming it and blocks the
  // start.
  const repoSlug = qaRepoFor(settings, teamName);
  // Spaces and line breaks alone don't make a question. Pictures alone don't either, though they
  // are enough to enable the button that discards the draft.
  const isEmpty = question.trim() === '';
  // An upload has to finish first, or its picture would be missing from the addresses handed over.
  const canStart = !busy && !uploading && !isEmpty && repoSlug !== null;

  function start() {
    // Needed although the button is disabled in the same cases, because the keyboard shortcut
    // calls this function directly.
    if (!canStart) return;
    // Only the addresses of the pictures are passed on, in the order in which the draft holds
    // them.
    onStart({ teamName, environment, question: question.trim(), imageUrls: images.map(({ assetUrl }) => assetUrl) });
  }

  // While another answer is on its way the project and environment are locked, but the text stays
  // editable, so the question can be prepared meanwhile. Discarding waits for a running upload.
  return (
    <Drawer label="新しいチャット" width={width} onEscape={onClose}>
      <header className="flex shrink-0 items-start gap-3 border-b border-line px-5 py-3.5">
        <SquarePen aria-hidden className="mt-1 size-4.5 shrink-0 text-accent" />
        <div className="min-w-0 flex-1">
          <Eyebrow>NEW CHAT</Eyebrow>
          <h2 className="text-base leading-snug">新しいチャット</h2>
          <p className="mt-0.5 text-xs text-mute">
            プロジェクトと環境を選んで、最初の質問を送ります。閉じたり他のページへ移っても入力内容は残ります
          </p>
        </div>
        <IconButton label="閉じる" onClick={onClose} className="-mr-1.5">
          <X className="size-4" />
        </IconButton>
      </header>
      <div className="scroll-area flex min-h-0 flex-1 flex-col gap-4 px-5 py-4">
        <QaTargetSelector
          settings={settings}
          teamName={teamName}
          environment={environment}
          disabled={busy || uploading}
          onChange={(chosen, chosenEnvironment) => updateNewChat({ team: chosen, environment: chosenEnvironment })}
        />
        {repoSlug !== null && (
          <p className="text-xs text-mute">
            参照先: <span className="font-mono">{repoSlug}</span> (このリポジトリのコードを読んで回答します)
          </p>
        )}
        <Field label="最初の質問" hint={`スクショはコピペで添付できます(最大${QA_MAX_IMAGES}枚)`}>
          <TextArea
            ref={field}
            rows={8}
            maxLength={QUESTION_MAX}
            placeholder="例: ◯◯の機能は実装済みですか?(⌘+Enterで送信)"
            value={question}
            onChange={(event) => setComposerQuestion(NEW_CHAT_KEY, event.target.value)}
            onKeyDown={(event) => {
              // The key is judged by the same function as in the composer of a thread, so both
              // send on the same shortcut.
              if (sendsQuestion(event)) start();
            }}
            onPaste={(event) => {
              // Clears the message of an earlier paste first, or it would still stand there after
              // one that works. The setter is handed on so that a failure can be reported later.
              setUploadError(null);
              pasteImage(NEW_CHAT_KEY, event, setUploadError);
            }}
          />
        </Field>
        <QuestionPictures
          images={images}
          uploading={uploading}
          onRemove={(assetUrl) => removeComposerImage(NEW_CHAT_KEY, assetUrl)}
        />
        {uploadError && (
          <p role="alert" className="text-sm text-danger">
            {uploadError}
          </p>
        )}
        {busy && <p className="text-xs text-warning">別の回答を生成中のため、完了してから送信できます</p>}
      </div>
      <footer className="flex shrink-0 items-center gap-2 border-t border-line px-5 py-3">
        <Button
          tone="quiet"
          icon={<Trash2 className="size-3.5" />}
          disabled={uploading || (isEmpty && images.length === 0)}
          onClick={resetNewChat}
        >
          下書きを破棄
        </Button>
        <span className="flex-1" />
        <Button onClick={onClose}>閉じる(下書きは残る)</Button>
        <Button tone="accent" icon={<Send className="size-3.5" />} disabled={!canStart} onClick={start}>
          質問して開始
        </Button>
      </footer>
    </Drawer>
  );
}
