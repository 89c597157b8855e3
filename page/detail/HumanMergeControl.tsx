/*
 * Lets people release a change that is held before its merge, or have its preview delivered again.
 * `HumanMergeControl` decides whether the ticket qualifies, `useHold` reads the held state and
 * polls it during a merge, and `HeldMerge` sends the requests and draws the result. Replies and
 * local changes meet in the one `hold` value, guarded by a "latest" token so that an older read
 * cannot overwrite a newer change. When a request fails, the state is read again before the
 * failure is told.
 */
import clsx from 'clsx';
import { GitMerge, RefreshCw, TriangleAlert } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { BoardIssue } from '#shared/board/board';
import { HUMAN_VERIFY_LABEL_NAME } from '#shared/board/labels';
import { cloudflareDeploymentProjectKeyFor } from '#shared/core/registry';
import { createLatest } from '#shared/lib/async';
import { type HumanMergePending, PREVIEW_REDEPLOY_PENDING_ERROR } from '#shared/operations/humanMerge';
import { Button, ConfirmDialog, Notice, OutsideLink, Spinner } from '../kit';

/**
 * Used only while a merge is running; a change that merely waits is not polled.
 */
const MERGING_POLL_MS = 15_000;

interface HumanMergeControlProps {
  issue: BoardIssue;
  teamName: string;
  stateName: string | undefined;
  /** The merge has been accepted. */
  onMerged(): void;
}

/** Tickets wait for people in the state that is called like the label which asks for that. */
const isHumanVerifyState = (stateName: string | undefined): boolean =>
  stateName?.replace(/\s+/gu, '') === HUMAN_VERIFY_LABEL_NAME;

/** A finished change that waits until somebody has tried it, and the way to let it pass. */
export function HumanMergeControl({ issue, teamName, stateName, onMerged }: HumanMergeControlProps) {
  // Checked out here so that `HeldMerge`, which sends a request as soon as it mounts, exists only
  // for tickets in the right state and teams with a deployment project.
  if (!isHumanVerifyState(stateName) || cloudflareDeploymentProjectKeyFor(teamName) === null) return null;
  const { identifier } = issue;
  // The key makes React start afresh for another ticket, so an open dialog, a notice or a hold
  // cannot carry over to it.
  return (
    <HeldMerge key={`${teamName} ${identifier}`} teamName={teamName} identifier={identifier} onMerged={onMerged} />
  );
}

function useHold(teamName: string, identifier: string) {
  // Null both before the first read and when nothing is held; `loaded` tells the two apart.
  const [hold, setHold] = useState<HumanMergePending | null>(null);
  const [loaded, setLoaded] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // Created through `useState` so that the same token lasts as long as the component; a new one
  // per render would not see the earlier reads.
  const [latest] = useState(createLatest);

  // Resolves to the pending merge, to null when nothing is held, or to undefined when the read
  // failed or was overtaken. Callers must keep null and undefined apart, since null can mean that
  // the merge is through.
  const read = useCallback(async () => {
    const isLatest = latest.begin();
    const reply = await quillmark.fetchHumanMergeStatus({ teamName, identifier }).catch(() => null);
    // What people have done here meanwhile is newer.
    if (!isLatest()) return undefined;
    // A failed read leaves the known hold in place and only sets the error. If that happens during
    // a merge, the polling therefore goes on, and the next good reply clears the error.
    if (reply?.ok) setHold(reply.pending);
    setError(reply?.ok ? null : (reply?.error ?? 'マージ保留の状態を取得できませんでした'));
    setLoaded(true);
    return reply?.ok ? reply.pending : undefined;
  }, [latest, teamName, identifier]);

  const isMerging = hold?.phase === 'merging';
  // Invalidating on cleanup makes a reply that arrives after unmounting count as outdated, so it
  // is dropped.
  useEffect(() => {
    read();
    return latest.invalidate;
  }, [read, latest]);
  // Depends on the flag rather than on `hold`, so a poll that brings a new object with the same
  // phase does not restart the timer. It stops when the phase changes or the hold is gone.
  useEffect(() => {
    if (!isMerging) return;
    const timer = setInterval(read, MERGING_POLL_MS);
    return () => clearInterval(timer);
  }, [isMerging, read]);

  // Applies what a request has just brought about without waiting for a read. The token is
  // invalidated first, because a read already under way would put the old state back. With no hold
  // known there is nothing to merge into, and it stays null.
  function change(fields: Partial<HumanMergePending>) {
    latest.invalidate();
    setHold((known) => known && { ...known, ...fields });
  }
  return { hold, loaded, error, setError, read, change };
}

function HeldMerge({ teamName, identifier, onMerged }: { teamName: string; identifier: string; onMerged(): void }) {
  const { hold, loaded, error, setError, read, change } = useHold(teamName, identifier);
  const [confirming, setConfirming] = useState(false);
  const [submitting, setSubmitting] = useState(false);
  const [redeploying, setRedeploying] = useState(false);
  const [notice, setNotice] = useState<string | null>(null);

  /** The platform may have taken a request whose answer got lost. It is told as failed only where it has not. */
  async function isTakenAfterAll(shows: (pending: HumanMergePending | null) => boolean, failure: string) {
    // Undefined proves nothing, so it counts as not taken. The failure is set after the read,
    // because the read itself sets or clears the same error.
    const pending = await read();
    const isTaken = pending !== undefined && shows(pending);
    if (!isTaken) setError(failure);
    return isTaken;
  }

  // On success the hold is changed locally to "redeploy pending", which hides the preview link and
  // the redeploy button until a later read says otherwise.
  async function redeploy() {
    setRedeploying(true);
    setError(null);
    setNotice(null);
    const reply = await quillmark.redeployHumanMergePreview({ teamName, identifier }).catch(() => null);
    if (reply?.ok) {
      const { previewUrl, evictedIdentifier } = reply;
      change({ previewUrl, previewVersion: null, previewError: PREVIEW_REDEPLOY_PENDING_ERROR });
      setNotice(
        evictedIdentifier === null
          ? `プレビュー環境 ${previewUrl} へ配信を開始しました`
          : `空き枠が無いため ${evictedIdentifier} のプレビューを置き換えて、${previewUrl} へ配信を開始しました`,
      );
    } else {
      // The pending marker in a fresh read shows that the delivery began although the answer was
      // lost. No notice follows then, because the address and the replaced ticket were in that
      // answer.
      await isTakenAfterAll(
        (pending) => pending?.previewError === PREVIEW_REDEPLOY_PENDING_ERROR,
        reply?.error ?? 'プレビューの配信し直しを開始できませんでした',
      );
    }
    setRedeploying(false);
  }

  async function merge() {
    if (submitting) return;
    setSubmitting(true);
    setError(null);
    const reply = await quillmark.runHumanMerge({ teamName, identifier }).catch(() => null);
    // Anything but "pending" counts as taken: the phase "merging", and also a null hold, where
    // `pending?.phase` is undefined, since nothing is held any more.
    const isTaken =
      reply?.ok ||
      (await isTakenAfterAll(
        (pending) => pending?.phase !== 'pending',
        reply?.error ?? 'devにマージを実行できませんでした',
      ));
    setSubmitting(false);
    setConfirming(false);
    // Needed only after a direct success. In the other case the read has already stored the
    // platform's own state, which may be past merging.
    if (reply?.ok) change({ phase: 'merging' });
    if (isTaken) onMerged();
  }

  if (!loaded) return null;
  // An error takes the place of the whole card, its buttons included, until reading again succeeds
  // or a poll clears it.
  if (error !== null) {
    return (
      <Notice
        tone="warning"
        className="mt-3"
        action={
          <Button size="small" onClick={read}>
            再読み込み
          </Button>
        }
      >
        {error}
      </Notice>
    );
  }
  // Reached after a successful read that found nothing held, which is why the text can say that
  // the change is merged.
  if (!hold) {
    return <Notice className="mt-3">このチケットはdevへマージ済みです。検証OKなら「完了」へ移してください</Notice>;
  }

  // The flags build on each other. A hold that waits, is current and has a redeploy pending gives
  // `canMerge` true and `canRedeploy` false: merging stays possible with the success tone, but no
  // second delivery can be asked for. A hold that is no longer current gets the warning tone and
  // no buttons.
  const isMerging = hold.phase === 'merging';
  const canMerge = !isMerging && hold.current;
  const canRedeploy = canMerge && hold.previewError !== PREVIEW_REDEPLOY_PENDING_ERROR;
  const tone = isMerging ? 'info' : canMerge ? 'success' : 'warning';
  return (
    <section aria-label="マージ保留" className={clsx('mt-3 rounded-lg border p-3', tones[tone].card)}>
      <div className="flex items-start gap-2.5">
        <span className={clsx('mt-0.5', tones[tone].icon)}>
          {isMerging ? <Spinner /> : canMerge ? <GitMerge className="size-4" /> : <TriangleAlert className="size-4" />}
        </span>
        <div className="min-w-0 flex-1">
          <p className="text-sm font-semibold">
            {isMerging ? 'devにマージ中' : '本番運用中 — devへマージする前に止めています'}
          </p>
          <p role="status" className="text-xs leading-relaxed wrap-anywhere">
            {humanMergeSummary(hold)}
          </p>
          <div className="mt-1.5 flex flex-wrap items-center gap-x-3 gap-y-1 text-xs">
            {hold.previewUrl && hold.previewVersion && (
              <OutsideLink href={hold.previewUrl}>プレビュー環境を開く</OutsideLink>
            )}
            <OutsideLink href={hold.pullRequestUrl}>PR #{hold.pullRequestNumber}</OutsideLink>
            <span className="font-mono wrap-anywhere text-mute">
              {hold.branch} → {hold.baseBranch}
            </span>
          </div>
          {notice !== null && <p className="mt-1.5 text-xs wrap-anywhere text-mute">{notice}</p>}
          {canMerge && (
            <div className="mt-2.5 flex flex-wrap gap-2">
              <Button tone="accent" size="small" busy={submitting} onClick={() => setConfirming(true)}>
                devにマージ
              </Button>
              {canRedeploy && (
                <Button
                  size="small"
                  icon={<RefreshCw className="size-3" aria-hidden />}
                  busy={redeploying}
                  disabled={submitting}
                  onClick={redeploy}
                >
                  プレビューを配信し直す
                </Button>
              )}
            </div>
          )}
        </div>
      </div>
      {confirming && (
        <ConfirmDialog
          title={`${identifier} をdevにマージしますか？`}
          message={`PR #${hold.pullRequestNumber} を検証済みの内容のまま ${hold.baseBranch} へマージし、通常の配信と完了へ進めます。\nマージは取り消せません。プレビュー環境で動作を確認してから実行してください。`}
          confirmLabel="devにマージ"
          busy={submitting}
          onConfirm={merge}
          onCancel={() => setConfirming(false)}
        />
      )}
    </section>
  );
}

/**
 * Keyed by the three values that `tone` can take, with the classes written out in full because
 * Tailwind finds class names by scanning the source text.
 */
const tones = {
  info: { card: 'border-info/35 bg-info/8', icon: 'text-info' },
  success: { card: 'border-success/35 bg-success/8', icon: 'text-success' },
  warning: { card: 'border-warning/35 bg-warning/8', icon: 'text-warning' },
};

/** Where the change stands, in one sentence. */
function humanMergeSummary(hold: HumanMergePending): string {
  // The order of the checks matters. A running merge outranks everything, and an outdated hold
  // outranks its preview. A delivered preview comes before its errors, and the pending marker
  // before the general error, which would otherwise report it as a failure.
  const { phase, current, baseBranch, previewUrl, previewVersion, previewError } = hold;
  if (phase === 'merging') return `${baseBranch}へマージして配信を確認しています`;
  if (!current) return '新しい指示で再実装が始まったため、この保留はマージできません';
  if (previewVersion && previewUrl) return `プレビュー環境で検証できます(配信バージョン ${previewVersion})`;
  if (previewError === PREVIEW_REDEPLOY_PENDING_ERROR) {
    return 'プレビュー環境へ配信し直しています(15〜25分)。反映後にこの表示とチケットのコメントが更新されます';
  }
  if (previewError) return `プレビュー配信に失敗しました: ${previewError}`;
  return 'プレビュー環境が未設定のため、PRの内容で検証してください';
}
