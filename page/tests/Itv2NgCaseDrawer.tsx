/*
 * Lists the cases of one ledger category in a drawer and, for NG cases, offers the recording and
 * the ticket. The category selects the icon, colour, wording and explanation, while the list, its
 * grouping by unit and its keys are handed to UnitCasesDrawer. Pressing play stores the chosen
 * case in state, which opens the evidence player as a sibling of the drawer; closing the player
 * clears it and leaves the drawer open. TicketMark decides how the ticket of a case is shown.
 */
import {
  CircleDot,
  CircleMinus,
  CircleQuestionMark,
  CircleX,
  ExternalLink,
  type LucideIcon,
  Play,
  RefreshCw,
  Ticket,
} from 'lucide-react';
import { useState } from 'react';
import {
  ITV2_CATEGORY_DESCRIPTIONS,
  ITV2_CATEGORY_LABELS,
  type Itv2Category,
  type Itv2NgCase,
} from '#shared/tests/ledger';
import { Badge, Button, Tooltip } from '../kit';
import { Itv2EvidencePlayer } from './Itv2EvidencePlayer';
import { UnitCasesDrawer } from './UnitCasesDrawer';

/**
 * The tone is a text colour class here, used for the drawer and for the heading above a case's
 * notes, and not a badge tone.
 */
interface CategoryStyle {
  icon: LucideIcon;
  tone: string;
  /** What the notes of its cases are. */
  reason: string;
}

/**
 * The same notes field means something different in each category, so the heading above it changes
 * too: for ng it holds the grounds of the verdict, for recheck the previous record.
 */
const CATEGORY_STYLE: Readonly<Record<Itv2Category, CategoryStyle>> = {
  ng: { icon: CircleX, tone: 'text-danger', reason: 'NGの根拠' },
  blocked: { icon: CircleQuestionMark, tone: 'text-warning', reason: '判定できない理由' },
  skipped: { icon: CircleMinus, tone: 'text-mute', reason: '対象外の理由' },
  recheck: { icon: RefreshCw, tone: 'text-info', reason: '前回の記録' },
};

/**
 * Goes by the verdict, whereas TicketMark goes by the identifier of the ticket.
 */
const isFiled = ({ verdict }: Itv2NgCase) => verdict === 'ng_filed';

/**
 * The drawer does not filter by category. The caller has to pass ngCases that already belong to
 * it, or the heading and the counts won't fit the list.
 */
interface Itv2NgCaseDrawerProps {
  category: Itv2Category;
  /** The cases of that category. */
  ngCases: readonly Itv2NgCase[];
  generatedAt: string;
  /** The way to open a ticket, by its identifier. Null: it can't be opened from here. */
  ticketOpener(identifier: string): (() => void) | null;
  teamName: string;
  onClose(): void;
}

/** The cases of the verdict ledger that need a look for one reason. */
export function Itv2NgCaseDrawer(props: Itv2NgCaseDrawerProps) {
  const { category, ngCases, generatedAt, ticketOpener, teamName, onClose } = props;
  // Holds the case itself and not its key, so the player keeps the verdict and notes from the
  // moment of the click even if a newer list comes in meanwhile. Null means that no player is
  // open.
  const [played, setPlayed] = useState<Itv2NgCase | null>(null);
  const { icon, tone, reason } = CATEGORY_STYLE[category];
  const label = ITV2_CATEGORY_LABELS[category];
  // Used for the two badges of the ng category: with 5 cases of which 2 are filed, they read 2 and
  // 3. The second is the remainder, so both add up to the length of the list.
  const filed = ngCases.filter(isFiled).length;
  return (
    <>
      <UnitCasesDrawer
        icon={icon}
        title={label}
        tone={tone}
        subtitle={
          <>
            <p>{ITV2_CATEGORY_DESCRIPTIONS[category]}</p>
            <p className="tabular-nums">判定台帳 {new Date(generatedAt).toLocaleString('ja-JP')} 時点</p>
          </>
        }
        notes={
          category === 'ng' && (
            <>
              <Badge tone="info" icon={<Ticket aria-hidden className="size-3" />}>
                起票済み {filed}
              </Badge>
              <Badge icon={<CircleDot aria-hidden className="size-3" />}>未起票 {ngCases.length - filed}</Badge>
            </>
          )
        }
        storageKey="itv2-ng-drawer-width"
        defaultWidth={480}
        cases={ngCases}
        unitOf={({ unitId, unitName }) => ({ id: unitId, name: unitName })}
        keyOf={({ caseKey }) => caseKey}
        emptyText={`${label}のケースはありません`}
        onClose={onClose}
      >
        {(entry) => (
          <li className="flex items-start gap-3 px-3 py-2.5">
            <div className="min-w-0 flex-1 text-sm">
              <p className="text-xs text-mute">テストケース</p>
              <p className="wrap-anywhere">
                <span className="font-mono text-xs">{entry.caseNo}</span> <strong>{entry.caseName}</strong>
              </p>
              <p className={`mt-1 text-xs ${tone}`}>{reason}</p>
              <p className="text-xs leading-relaxed wrap-anywhere">{entry.notes.join(' / ') || '記録はありません'}</p>
            </div>
            {category === 'ng' && (
              <div className="flex min-w-22 shrink-0 flex-col items-stretch gap-1.5">
                <Tooltip text="テスターが操作したブラウザの動画を再生する">
                  <Button
                    size="small"
                    icon={<Play aria-hidden className="size-3" />}
                    onClick={() => setPlayed(entry)}
                    className="text-danger!"
                  >
                    再生
                  </Button>
                </Tooltip>
                <TicketMark identifier={entry.issueIdentifier} ticketOpener={ticketOpener} />
              </div>
            )}
          </li>
        )}
      </UnitCasesDrawer>
      {played && (
        <Itv2EvidencePlayer
          caseKey={played.caseKey}
          caseLabel={[played.unitName, played.caseNo, played.caseName].join(' ')}
          verdict={played.verdict}
          notes={played.notes}
          teamName={teamName}
          onClose={() => setPlayed(null)}
        />
      )}
    </>
  );
}

/**
 * Takes the type of ticketOpener from the drawer's props, so the two can't drift apart.
 */
interface TicketMarkProps extends Pick<Itv2NgCaseDrawerProps, 'ticketOpener'> {
  identifier: string | null;
}

/**
 * Has three outcomes: a badge for a case not yet filed, a plain identifier when the ticket can't
 * be opened from here, and a button when it can.
 */
function TicketMark({ identifier, ticketOpener }: TicketMarkProps) {
  // Settled before ticketOpener is called, since that needs an identifier to look up.
  if (identifier === null) {
    return (
      <Tooltip text="同根グループの起票待ちです。次のtickで起票されます">
        <span className="self-center">
          <Badge>未起票</Badge>
        </span>
      </Tooltip>
    );
  }
  // Asking for the opener does not open anything yet. It returns the function for the click, or
  // null, and that answer decides between badge and button.
  const open = ticketOpener(identifier);
  if (!open) {
    return (
      <Badge tone="info" className="self-center font-mono">
        {identifier}
      </Badge>
    );
  }
  // The click handler is the opener itself, already bound to this identifier. The drawer stays
  // open, as nothing here calls onClose.
  return (
    <Button
      size="small"
      icon={<ExternalLink aria-hidden className="size-3" />}
      onClick={open}
      className="font-mono text-info!"
    >
      {identifier}
    </Button>
  );
}
