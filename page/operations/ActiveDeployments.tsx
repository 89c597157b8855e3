/*
 * Shows the deployments under way, each as a card with its state, a link to its build and the last
 * lines of the log. The data comes in through props alone: nothing is fetched here, and a new log
 * reaches the box by rendering again. The scrolling box is exported for other logs as well.
 */
import clsx from 'clsx';
import { type Ref, useLayoutEffect, useRef } from 'react';
import { type ActiveDeployment, deploymentActionById, deploymentBuildPathLabel } from '#shared/operations/deployment';
import { Badge, OutsideLink, Spinner } from '../kit';

/** What is on its way right now, each with the end of its build's log. */
export const ActiveDeployments = ({ deployments }: { deployments: readonly ActiveDeployment[] }) =>
  deployments.map((deployment) => (
    <Running key={deployment.deploymentId ?? deployment.action} deployment={deployment} />
  ));

function Running({ deployment }: { deployment: ActiveDeployment }) {
  const { action, buildId, buildPath, buildUrl, buildLog } = deployment;
  const { title } = deploymentActionById(action);
  const isFallback = buildPath === 'github-actions';
  // Only the development deployment tells two stages apart: without a `buildId` it has merely been
  // accepted, with one it is building. Other actions have a single heading made from their title.
  const heading =
    action !== 'development' ? `${title}を実行中です` : buildId ? 'devのビルド中' : 'devの再デプロイを受け付けました';
  return (
    <section aria-label={heading} className="rounded-lg bg-surface">
      <div className="rounded-lg border border-accent/35 bg-accent/8 p-3">
        <div className="flex items-start gap-2.5">
          <Spinner className="mt-0.5 size-4 text-accent" />
          <div role="status" className="min-w-0 flex-1">
            <p className="text-sm font-semibold">{heading}</p>
            <p className="text-xs text-mute">
              {isFallback
                ? 'Cloudflare Workers Buildsが失敗したため、GitHub Actionsで同じイメージを配信しています。完了すると表示が自動更新されます'
                : 'Cloudflareへの反映が完了すると表示が自動更新され、次の操作ができます'}
            </p>
          </div>
          {buildPath && <Badge tone={isFallback ? 'warning' : 'neutral'}>{deploymentBuildPathLabel(buildPath)}</Badge>}
          {buildUrl && (
            <OutsideLink
              href={buildUrl}
              name={`実行中の${title}の${isFallback ? 'GitHub Actions' : 'Cloudflareビルドログ'}を開く`}
            >
              {isFallback ? 'GitHub Actions' : 'ビルドログ'}
            </OutsideLink>
          )}
        </div>
        <ActiveBuildLog lines={buildLog} title={title} />
      </div>
    </section>
  );
}

/**
 * `null` means that the build has not started, while an empty list is a log without lines yet.
 * Both show the placeholder in the box, but only `null` changes the text above it; an empty list
 * counts as 0 lines.
 */
function ActiveBuildLog({ lines, title }: { lines: readonly string[] | null; title: string }) {
  const block = useRef<HTMLElement>(null);
  // Stands for the log's state in the effect below. The count alone would miss a tail of fixed
  // length whose lines move on: 20 lines ending in "a" and 20 ending in "b" differ only by the
  // last line. The array itself could be a new one with the same content, and would then pull a
  // reader who has scrolled up back to the end.
  const end = `${lines?.length} ${lines?.at(-1)}`;
  // A log that has grown shows its end.
  useLayoutEffect(() => {
    // Done in a layout effect, before the browser paints, so the box does not flash its old
    // position first.
    block.current?.scrollTo({ top: block.current.scrollHeight });
  }, [end]);
  return (
    <div className="mt-2.5">
      <p className="flex justify-between gap-3 text-xs text-mute">
        <span className="font-semibold">ビルドログ末尾</span>
        <span className="tabular-nums">
          {lines === null ? 'ビルド開始を待っています' : `最新${lines.length}行・10秒ごとに更新`}
        </span>
      </p>
      <LogBlock ref={block} label={`実行中の${title}のビルドログ末尾`} className="h-24">
        {lines?.length ? lines.join('\n') : 'まだログがありません。Cloudflareでビルドが始まると表示されます。'}
      </LogBlock>
    </div>
  );
}

interface LogBlockProps {
  ref?: Ref<HTMLElement>;
  label: string;
  className?: string;
  /**
   * One string with line breaks, which the box's `whitespace-pre-wrap` keeps visible.
   */
  children: string;
}

/** The end of a build's log, in a box that scrolls. */
export const LogBlock = ({ ref, label, className, children }: LogBlockProps) => (
  <section
    ref={ref}
    aria-label={label}
    className={clsx(
      'mt-1 overflow-auto rounded-lg border border-line bg-well px-2.5 py-2 font-mono text-xs leading-relaxed wrap-anywhere whitespace-pre-wrap scrollbar-thin',
      className,
    )}
  >
    {children}
  </section>
);
