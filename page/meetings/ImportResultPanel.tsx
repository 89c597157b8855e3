/*
 * Lists the tickets that an import has created, each as a link that opens in a new tab, with their
 * count in the panel's head. It keeps no state and leaves the way to the ticket list to its
 * caller. The title has the status role, so assistive technology can announce the outcome.
 */
import { CircleCheck, ExternalLink } from 'lucide-react';
import type { MeetingCreation } from '#shared/meetings/meetingImport';
import { Badge, Button, Panel } from '../kit';

interface ImportResultPanelProps {
  /**
   * The id serves as the list key and must be unique. The square in front shows the identifier up
   * to its first hyphen: 'ABC-12' gives ABC, and one without a hyphen appears whole.
   */
  issues: MeetingCreation['issues'];
  /**
   * Called by the button in the head; the links do not use it.
   */
  onShowTickets(): void;
}

/** The tickets that were created. */
export const ImportResultPanel = ({ issues, onShowTickets }: ImportResultPanelProps) => (
  <Panel
    icon={<CircleCheck className="size-4 text-success" aria-hidden />}
    title={<span role="status">会議起票が完了しました</span>}
    actions={
      <>
        <Badge tone="success">{issues.length} tickets</Badge>
        <Button size="small" onClick={onShowTickets}>
          起票済みチケットを確認
        </Button>
      </>
    }
  >
    <p className="text-xs text-mute">選択した登録先へ課題を作成しました</p>
    <ul className="mt-3 grid gap-2 min-[900px]:grid-cols-2">
      {issues.map(({ id, identifier, url }) => (
        <li key={id}>
          <a
            href={url}
            target="_blank"
            rel="noreferrer"
            className="flex items-center gap-3 rounded-lg border border-line px-3 py-2 hover:border-accent"
          >
            <span
              aria-hidden
              className="flex h-8 min-w-8 shrink-0 items-center justify-center rounded-md bg-accent/12 px-1.5 text-xs font-bold text-accent"
            >
              {identifier.split('-')[0]}
            </span>
            <span className="min-w-0 flex-1">
              <span className="block text-sm font-semibold tabular-nums">{identifier}</span>
              <span className="text-xs text-mute">課題発生・会議起票</span>
            </span>
            <ExternalLink className="size-3.5 shrink-0 text-mute" aria-hidden />
          </a>
        </li>
      ))}
    </ul>
  </Panel>
);
