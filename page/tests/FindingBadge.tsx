import type { FindingIssue } from '#shared/board/finding';
import { Badge } from '../kit';
import { useCopying } from '../shell';
import { isFixedFinding } from './cases';

interface FindingBadgeProps {
  issue: FindingIssue | undefined;
  /** Opens the ticket here. Null: a click copies its address instead. */
  onOpen: (() => void) | null;
}

/** The ticket of a failed case, and how far it is. A link, so that its address can be taken along. */
export function FindingBadge({ issue, onOpen }: FindingBadgeProps) {
  const { copied, copy } = useCopying();
  if (!issue) return null;
  const { url, identifier, title, stateName } = issue;
  return (
    <a
      href={url}
      title={`${title}（${onOpen ? '詳細を開く' : 'リンクをコピー'}）`}
      onClick={(event) => {
        event.preventDefault();
        if (onOpen) onOpen();
        else copy(url);
      }}
      className="inline-flex min-h-7 shrink-0 items-center rounded-full hover:brightness-95"
    >
      <Badge tone={isFixedFinding(issue) ? 'success' : 'neutral'}>
        <span className="font-mono">{identifier}</span> {copied ? 'コピーしました' : stateName}
      </Badge>
    </a>
  );
}
