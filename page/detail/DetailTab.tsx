/*
 * Lays out one ticket for reading: its dependencies, the spec fix control, a table of properties,
 * the description and the attachments. It holds no state and fetches nothing itself; what it shows
 * comes from `detail`, while `issue` supplies the assignee's id and is handed on to the spec fix
 * control. A description of nothing but whitespace counts as missing and gives the placeholder
 * text, whereas the attachments section disappears altogether when its list is empty.
 */
import { Bot, FileText, Info, Paperclip } from 'lucide-react';
import type { BoardIssue } from '#shared/board/board';
import { type IssueDetail, parseReporterName } from '#shared/board/issue';
import { Badge } from '../kit';
import { formatLocalDateTime } from '../shell';
import { issueAssigneeNames } from './comments';
import { DependencySection } from './DependencySection';
import { NgSpecFixControl } from './NgSpecFixControl';
import { PersonChip, PropertyRow, SectionTitle } from './parts';
import { TicketText } from './TicketText';
import type { TicketSpecFix } from './ticketSpecFix';

/**
 * `detail` and `issue` describe the same ticket from two sources, so a caller has to pass a
 * matching pair. Otherwise the names of one ticket would be joined to the assignee id of another.
 */
interface DetailTabProps {
  detail: IssueDetail;
  identifier: string;
  issue: BoardIssue;
  specFix: TicketSpecFix;
}

export function DetailTab({ detail, identifier, issue, specFix }: DetailTabProps) {
  return (
    <>
      <DependencySection detail={detail} identifier={identifier} />
      <NgSpecFixControl issue={issue} description={detail.description} specFix={specFix} />
      <section>
        <SectionTitle icon={<Info />} title="プロパティ" />
        <Properties detail={detail} issue={issue} />
      </section>
      <section>
        <SectionTitle icon={<FileText />} title="説明" />
        <div className="mt-2">
          {detail.description?.trim() ? (
            <TicketText identifier={identifier}>{detail.description}</TicketText>
          ) : (
            <p className="text-sm text-mute">説明はありません</p>
          )}
        </div>
      </section>
      {detail.attachments.length > 0 && (
        <section>
          <SectionTitle icon={<Paperclip />} title="リンク・添付" />
          <ul className="mt-1">
            {detail.attachments.map(({ id, title, url }) => (
              <li key={id}>
                <a
                  href={url}
                  target="_blank"
                  rel="noreferrer"
                  title={url}
                  className="-mx-2 flex min-h-8 items-center gap-2 rounded-lg px-2 text-sm hover:bg-hover hover:text-accent"
                >
                  <Paperclip aria-hidden className="size-3.5 shrink-0 text-mute" />
                  <span className="truncate">{title}</span>
                </a>
              </li>
            ))}
          </ul>
        </section>
      )}
    </>
  );
}

/**
 * Receives just the two props that it reads. Missing people show as a dash, a missing assignee or
 * agent as "なし", so these rows stay in the grid; the first row is the exception and is left out
 * when no reporter is known.
 */
function Properties({ detail, issue }: Pick<DetailTabProps, 'detail' | 'issue'>) {
  // The stored creator name wins, and the description is parsed for a name only when that is null
  // or undefined. The result feeds two rows, so both name the same person.
  const reporter = detail.creatorName ?? parseReporterName(detail.description);
  // May hold several names, while the board's record has a single `assigneeId`. Each chip below
  // gets that same id, or undefined in place of null.
  const assignees = issueAssigneeNames(detail);
  return (
    <dl className="mt-2 grid grid-cols-2 gap-x-6 gap-y-2.5">
      {reporter && (
        <PropertyRow
          label="起票者"
          value={
            <>
              <PersonChip name={reporter} />
              <Badge>tavin-dev-ops</Badge>
            </>
          }
        />
      )}
      <PropertyRow label="作成者" value={reporter ? <PersonChip name={reporter} /> : '-'} />
      <PropertyRow label="作成日" value={formatLocalDateTime(detail.createdAt)} />
      <PropertyRow label="更新者" value={detail.updaterName ? <PersonChip name={detail.updaterName} /> : '-'} />
      <PropertyRow label="更新日" value={formatLocalDateTime(detail.updatedAt)} />
      <PropertyRow
        label="担当者"
        value={
          assignees.length > 0
            ? assignees.map((name) => <PersonChip key={name} name={name} memberId={issue.assigneeId ?? undefined} />)
            : 'なし'
        }
      />
      <PropertyRow
        label="実装エージェント"
        value={
          <>
            <Bot aria-hidden className="size-4 shrink-0 text-mute" />
            <span className="truncate">{detail.delegateName ?? 'なし'}</span>
          </>
        }
      />
    </dl>
  );
}
