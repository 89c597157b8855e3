/*
 * Finds the pull request linked from a ticket's attachments or comments, fetches its diff through
 * the bridge and shows a summary above the changed files. The outer component only finds the
 * reference; the inner one owns the request and its reply. That reply is null at first, then
 * either a diff or an error, and each of the three has its own view.
 */
import clsx from 'clsx';
import { GitMerge, GitPullRequest } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { IssueDetail } from '#shared/board/issue';
import type { PrDiff } from '#shared/implementation/pullRequest';
import { Card, EmptyState, Loading, Notice, OutsideLink } from '../kit';
import { findPullRequestRef, orRefusal, type PullRequestRef } from '../shell';
import { DiffFiles, LineCounts } from './DiffFiles';

/** What the ticket's newest pull request changes. Another one starts afresh. */
export function PrDiffTab({ detail: { attachments, comments } }: { detail: IssueDetail }) {
  // Searches again only when the attachments or comments are new objects, not on every render.
  const pullRequest = useMemo(() => findPullRequestRef(attachments, comments), [attachments, comments]);
  return (
    <div className="scroll-area h-full px-5 py-4">
      {!pullRequest ? (
        <EmptyState
          className="h-full"
          icon={<GitPullRequest />}
          title="このチケットにはまだPR(Pull Request)のリンクがありません。実装が完了するとディフを表示できます"
        />
      ) : (
        <PullRequest key={pullRequest.prUrl ?? pullRequest.prNumber} {...pullRequest} />
      )}
    </div>
  );
}

function PullRequest({ prUrl, prNumber }: PullRequestRef) {
  // Null while the request runs. The component is keyed by the URL, or by the number where there
  // is no URL, so a different pull request mounts a new instance and starts from null instead of
  // showing the former diff.
  const [reply, setReply] = useState<{ ok: true; diff: PrDiff } | { ok: false; error: string } | null>(null);
  useEffect(() => {
    // Belongs to one run of the effect. The cleanup sets it to false, so an answer that arrives
    // after unmounting or after a change of reference is dropped and can't overwrite a newer one.
    let isShown = true;
    orRefusal(quillmark.fetchPrDiff({ prUrl, prNumber }), 'ディフの取得に失敗しました').then(
      (answer) => isShown && setReply(answer),
    );
    return () => {
      isShown = false;
    };
  }, [prUrl, prNumber]);

  if (!reply) return <Loading label="ディフを取得しています…" className="h-full" />;
  if (!reply.ok) return <Notice tone="danger">{reply.error}</Notice>;
  const { diff } = reply;
  return (
    <div className="flex flex-col gap-3">
      <PullRequestSummary diff={diff} />
      {diff.truncated && (
        <Notice tone="warning">変更ファイルが多いため一部のみ表示しています。全量はGitHubで確認してください</Notice>
      )}
      <DiffFiles files={diff.files} />
    </div>
  );
}

function PullRequestSummary({ diff }: { diff: PrDiff }) {
  const { number, title, htmlUrl, state, merged, additions, deletions, changedFiles } = diff;
  // The merged flag is tested before the state, here and for the colour. GitHub reports a merged
  // pull request as closed, so by state alone it would look like one that was turned down.
  const Icon = merged ? GitMerge : GitPullRequest;
  return (
    <Card className="flex items-start gap-2.5">
      <Icon
        aria-hidden
        className={clsx(
          'mt-0.5 size-4 shrink-0',
          merged ? 'text-violet' : state === 'open' ? 'text-success' : 'text-danger',
        )}
      />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-3">
          <strong className="min-w-0 flex-1 truncate text-sm">
            #{number} {title}
          </strong>
          <OutsideLink href={htmlUrl}>GitHubで開く</OutsideLink>
        </div>
        <p className="mt-0.5 flex flex-wrap items-center gap-x-3 text-xs text-mute tabular-nums">
          {changedFiles}ファイル変更
          <LineCounts additions={additions} deletions={deletions} />
          {merged && <span className="font-semibold text-violet">マージ済み</span>}
        </p>
      </div>
    </Card>
  );
}
