/*
 * Draws the top of the dialog for a new ticket: heading, notice about a restored draft,
 * destination and the switch between normal and test tickets. Every part reads the shared ticket
 * form through useTicketForm with a selector of its own, so nothing but the tickets beside the
 * dialog and the close handler comes in as props. The mode switch writes to that form, and the
 * heading and the destination text follow from it. Discarding the draft and changing the mode are
 * both locked while the ticket is being sent or a file is uploading.
 */
import { FlaskConical, SquarePen, X } from 'lucide-react';
import { Badge, Button, IconButton, Segmented, Spinner } from '../kit';
import { avatarColor, teamInitial } from '../shell';
import { useTicketForm } from './formContext';
import { projectNameOf, targetState } from './ticketRules';

interface NewIssueHeaderProps {
  /** The tickets that stand open beside the dialog. */
  besideTickets: readonly string[];
  onClose(): void;
}

export function NewIssueHeader({ besideTickets, onClose }: NewIssueHeaderProps) {
  const isTest = useTicketForm((form) => form.formMode === 'test');
  const Icon = isTest ? FlaskConical : SquarePen;
  return (
    <header className="flex shrink-0 flex-col gap-2 border-b border-line px-5 pt-3 pb-3">
      <div className="flex min-h-8 items-center gap-2">
        <Icon aria-hidden className="size-4 shrink-0 text-accent" />
        <h2 className="min-w-0 flex-1 truncate text-base">{isTest ? 'テストチケットを起票' : '新しいIssueを起票'}</h2>
        <RestoredNotice />
        <IconButton label="閉じる" onClick={onClose} className="-mr-1.5">
          <X className="size-4" />
        </IconButton>
      </div>
      <div className="flex min-w-0 items-center gap-3">
        <Destination />
        <ModeSwitch />
      </div>
      {besideTickets.length > 0 && (
        <div title="右の詳細パネルを閉じるまで並べて表示します">
          <Badge tone="accent">{besideTickets.join(' / ')} を見ながら起票</Badge>
        </div>
      )}
    </header>
  );
}

/**
 * Shows nothing unless the form says that it was restored. The button calls the form's own
 * discardDraft, so no draft is handled here.
 */
function RestoredNotice() {
  const { restored, working, discardDraft } = useTicketForm(({ restored, busy, uploading, discardDraft }) => ({
    restored,
    working: busy || uploading,
    discardDraft,
  }));
  if (!restored) return null;
  return (
    <span className="flex shrink-0 items-center gap-1 text-xs text-mute">
      前回の入力を復元しました
      <Button tone="quiet" size="small" disabled={working} onClick={discardDraft}>
        破棄
      </Button>
    </span>
  );
}

/** The project and the column in which the ticket will appear. */
function Destination() {
  // In test mode the text is fixed. Otherwise it names the column that targetState picks, with
  // 課題発生 in its place while there is no such state. The coloured dot is left out when the state
  // has no colour to give.
  const { project, way, color, loading } = useTicketForm((form) => ({
    project: projectNameOf(form),
    way:
      form.formMode === 'test'
        ? '「未対応」に登録後、テストを自動実行します'
        : `「${targetState(form)?.name ?? '課題発生'}」列に登録されます`,
    color: targetState(form)?.color,
    loading: form.optionsLoading,
  }));
  // The project stays visible while the options load; only the column text gives way to the
  // spinner, as the state may not be known yet.
  return (
    <div className="flex min-w-0 flex-1 items-center gap-2 text-xs text-mute">
      <span
        title={`起票先のプロジェクト: ${project}`}
        className="flex h-6 max-w-1/2 min-w-0 items-center gap-1.5 rounded-full border border-line pr-2.5 pl-0.5 text-ink"
      >
        <span
          aria-hidden
          style={{ background: avatarColor(project) }}
          className="flex size-5 shrink-0 items-center justify-center rounded-full text-[9px] leading-none font-bold text-white"
        >
          {teamInitial(project)}
        </span>
        <span className="truncate">{project}</span>
      </span>
      {loading ? (
        <span role="status" className="flex items-center gap-1.5">
          <Spinner className="size-3" />
          読み込み中
        </span>
      ) : (
        <span className="flex min-w-0 items-center gap-1.5">
          {color && <span className="size-2 shrink-0 rounded-full" style={{ background: color }} />}
          <span title={way} className="truncate">
            {way}
          </span>
        </span>
      )}
    </div>
  );
}

/**
 * Changes the mode in the form and not in local state, because the heading, the fields and the
 * footer of the dialog depend on it too.
 */
function ModeSwitch() {
  const { formMode, working, change } = useTicketForm(({ formMode, busy, uploading, change }) => ({
    formMode,
    working: busy || uploading,
    change,
  }));
  // The error is cleared in the same change as the mode: it was about the ticket of the other mode
  // and would otherwise stay in the footer.
  return (
    <Segmented
      label="起票モード"
      value={formMode}
      disabled={working}
      onChange={(mode) => change({ formMode: mode, error: null })}
      options={[
        { value: 'normal', label: '通常' },
        { value: 'test', label: 'テスト' },
      ]}
      className="shrink-0"
    />
  );
}
