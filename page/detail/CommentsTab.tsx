import { MessageSquare } from 'lucide-react';
import { useLayoutEffect, useRef } from 'react';
import type { IssueComment, IssueDetail } from '#shared/board/issue';
import { Card, EmptyState } from '../kit';
import { relativeTime, UserAvatar } from '../shell';
import { CommentComposer } from './CommentComposer';
import { visibleComments } from './comments';
import { TicketText } from './TicketText';

interface CommentsTabProps {
  detail: IssueDetail;
  identifier: string;
  /** The drawer's clock. */
  now: number;
  onPosted(): void;
}

/** What was said about the ticket, from its newest end on, and the place to answer. */
export function CommentsTab({ detail, identifier, now, onPosted }: CommentsTabProps) {
  const comments = visibleComments(detail.comments);
  const { showNext, ...scrolling } = useNewestInSight(comments.length);
  return (
    <div className="flex h-full flex-col">
      <div className="scroll-area min-h-0 flex-1 px-5 py-4" {...scrolling}>
        {comments.length === 0 ? (
          <EmptyState className="h-full" icon={<MessageSquare />} title="まだコメントはありません" />
        ) : (
          <CommentList comments={comments} identifier={identifier} now={now} />
        )}
      </div>
      <CommentComposer
        issueId={detail.id}
        onPosted={() => {
          showNext();
          onPosted();
        }}
      />
    </div>
  );
}

/**
 * Scrolls to the newest comment at the beginning and to the one that was just posted. Anybody else's moves nothing:
 * the reader may be in the middle of a sentence.
 */
function useNewestInSight(count: number) {
  const list = useRef<HTMLDivElement>(null);
  const showsNext = useRef(true);
  /** Pictures that arrive late do not push the end out of sight again, until the reader takes over. */
  const staysAtEnd = useRef(false);

  function scrollToEnd(): void {
    if (staysAtEnd.current && list.current) list.current.scrollTop = list.current.scrollHeight;
  }
  useLayoutEffect(() => {
    staysAtEnd.current = showsNext.current;
    showsNext.current = false;
    scrollToEnd();
  }, [count]);

  const takeOver = () => {
    staysAtEnd.current = false;
  };
  return {
    ref: list,
    onLoad: scrollToEnd,
    onWheel: takeOver,
    onPointerDown: takeOver,
    onKeyDown: takeOver,
    /** The next comment that comes is the reader's own. */
    showNext: () => {
      showsNext.current = true;
    },
  };
}

interface CommentListProps {
  comments: readonly IssueComment[];
  identifier: string;
  now: number;
}

const CommentList = ({ comments, identifier, now }: CommentListProps) => (
  <ol className="flex flex-col gap-3">
    {comments.map(({ id, authorName, createdAt, body }) => (
      <li key={id}>
        <Card>
          <div className="mb-2 flex items-center gap-2">
            <UserAvatar name={authorName} size={24} />
            <span className="min-w-0 flex-1 truncate text-sm font-semibold">{authorName}</span>
            <time dateTime={createdAt} className="shrink-0 text-xs text-mute tabular-nums">
              {relativeTime(createdAt, now)}
            </time>
          </div>
          <TicketText identifier={identifier}>{body}</TicketText>
        </Card>
      </li>
    ))}
  </ol>
);
