/*
 * Draws the messages of a thread, the answer in the making and, for a thread with neither, a
 * welcome whose suggestions go into the draft. Messages come from the parent, while the state of
 * the running answer is read from the chat store. An empty element after the last message scrolls
 * itself into sight, and is replaced whenever the thread or the number of messages changes, so
 * that this happens again.
 */
import clsx from 'clsx';
import { Check, Copy, TriangleAlert } from 'lucide-react';
import { Button } from '../kit';
import { Markdown, relativeTime, UserAvatar, useCopying, useNow } from '../shell';
import { AnswererMark, AnswerProgress } from './AnswerProgress';
import { QAWelcome } from './QAWelcome';
import { Thumbnail } from './QuestionPictures';
import { useQaChatStore } from './qaChatStore';
import { useQaDraftStore } from './qaDraftStore';
import type { QaMessage, QaThread } from './questionThreads';

/** So long the texts and diagrams of an answer may take to get their height. */
const SETTLING_MS = 1000;

/** For the element at the end: brings it into sight, and keeps it there while what stands before it still grows. */
function scrollHere(end: HTMLElement | null) {
  // An observer reports once as soon as it starts to observe, so this also does the first scroll,
  // without any growth.
  const growth = new ResizeObserver(() => end?.scrollIntoView({ block: 'end' }));
  // The parent is watched, as it grows with the messages in it. The element itself is empty and
  // keeps its size.
  if (end?.parentElement) growth.observe(end.parentElement);
  // Ends the following after a second. Without this a later change of height, such as a new stage
  // of the running answer, could pull back a reader who has scrolled up.
  const timer = setTimeout(() => growth.disconnect(), SETTLING_MS);
  // React calls this when the element goes away, also when a new key replaces it. The timer and
  // the observer both have to go, as either may still be active.
  return () => {
    clearTimeout(timer);
    growth.disconnect();
  };
}

interface QAConversationProps {
  thread: QaThread;
  teamName: string;
  userName: string;
}

export function QAConversation({ thread: { id, messages }, teamName, userName }: QAConversationProps) {
  // Compares inside the selector, so the conversation is redrawn when the answer to this thread
  // begins or ends, and not when another thread's does.
  const isBeingAnswered = useQaChatStore(({ busyThreadId }) => busyThreadId === id);
  // One time for all messages, so their relative times agree with each other.
  const now = useNow();
  // The key of the last element joins the thread's id and the number of messages. A redraw with
  // the same key keeps the element, and since scrollHere is the same function each time it doesn't
  // run again, so the reader's place is kept. A running answer also hides the welcome, even before
  // the thread has a message.
  return (
    <div className="scroll-area min-h-0 flex-1 bg-bg/90 px-3.5 pt-4 [scrollbar-gutter:stable_both-edges]">
      {messages.length === 0 && !isBeingAnswered ? (
        <QAWelcome
          teamName={teamName}
          onChoose={(question) => useQaDraftStore.getState().setComposerQuestion(id, question)}
        />
      ) : (
        <div className="mx-auto flex max-w-3xl flex-col gap-5">
          {messages.map((message) =>
            message.role === 'user' ? (
              <Question key={message.id} message={message} userName={userName} now={now} />
            ) : (
              <Answer key={message.id} message={message} now={now} />
            ),
          )}
          {isBeingAnswered && <RunningAnswer />}
          {/* A new one with each message. */}
          <div key={`${id} ${messages.length}`} ref={scrollHere} />
        </div>
      )}
    </div>
  );
}

/**
 * Subscribes to the progress here and not in the conversation, so that news of a stage redraws
 * this part without drawing the finished messages again.
 */
function RunningAnswer() {
  const progress = useQaChatStore((store) => store.progress);
  const startedAt = useQaChatStore((store) => store.startedAt);
  return <AnswerProgress progress={progress} startedAt={startedAt} />;
}

/**
 * The text is shown as typed, with its line breaks and without Markdown. Pictures are optional,
 * and both a missing and an empty list leave out their row.
 */
const Question = ({ message, userName, now }: { message: QaMessage; userName: string; now: number }) => (
  <div className="flex items-start justify-end gap-2.5 pl-12">
    <div className="flex min-w-0 flex-col items-end gap-1">
      <div className="rounded-2xl rounded-tr-sm bg-accent/15 px-4 py-2.5 text-sm leading-relaxed wrap-anywhere whitespace-pre-wrap">
        {message.text}
        {message.imageUrls && message.imageUrls.length > 0 && (
          <div className="mt-2 flex flex-wrap gap-2">
            {message.imageUrls.map((url) => (
              <Thumbnail key={url} src={url} className="h-24 max-w-48 min-w-12" />
            ))}
          </div>
        )}
      </div>
      <time dateTime={message.at} className="text-xs text-mute">
        {relativeTime(message.at, now)}
      </time>
    </div>
    <UserAvatar name={userName} self size={28} />
  </div>
);

/**
 * An error is shown as plain text, is announced as an alert and can't be copied, while a proper
 * answer is drawn as Markdown. A warning can stand above either.
 */
const Answer = ({ message: { text, warning, isError, at }, now }: { message: QaMessage; now: number }) => (
  <div className="group flex items-start gap-2.5">
    <AnswererMark />
    <div className="flex min-w-0 flex-1 flex-col items-start gap-1">
      <div
        role={isError ? 'alert' : undefined}
        className={clsx('theme-card theme-card-idle max-w-full px-4 py-3', isError && 'border-danger!')}
      >
        {warning && (
          <p className="mb-2 flex items-start gap-1.5 text-xs text-warning">
            <TriangleAlert aria-hidden className="mt-0.5 size-3.5 shrink-0" />
            {warning}
          </p>
        )}
        {isError ? (
          <p className="text-xs wrap-anywhere whitespace-pre-wrap text-danger">{text}</p>
        ) : (
          <Markdown>{text}</Markdown>
        )}
      </div>
      <div className="flex min-h-7 items-center gap-1 text-xs text-mute">
        CODEX · <time dateTime={at}>{relativeTime(at, now)}</time>
        {!isError && <CopyAnswer text={text} />}
      </div>
    </div>
  </div>
);

/**
 * Copies the text as it was received, with its Markdown marks, and not as it is drawn.
 */
function CopyAnswer({ text }: { text: string }) {
  const { copied, copy } = useCopying();
  // Hidden until the pointer is over the answer or the keyboard reaches the button. Once copied it
  // stays visible, so the confirmation is seen even if the pointer has left.
  return (
    <Button
      tone="quiet"
      size="small"
      icon={copied ? <Check className="size-3.5 text-success" /> : <Copy className="size-3.5" />}
      onClick={() => copy(text)}
      className={clsx(!copied && 'opacity-0 group-hover:opacity-100 focus-visible:opacity-100')}
    >
      {copied ? 'コピーしました' : 'コピー'}
    </Button>
  );
}
