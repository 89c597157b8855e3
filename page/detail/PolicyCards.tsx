/*
 * Draws the choice of policies as a radio group whose selection and text are held by the parent.
 * Each card compares its own source with decision.source and reports a change through onChange, so
 * the component has no state to keep in step. The cards on offer depend on the data: a resolution
 * brings the guided card and suppresses the plain recommendation, a report brings the
 * investigation card, and writing one's own is possible in every case.
 */
import { FileSearch, Lightbulb, PenLine, Route } from 'lucide-react';
import type { IssueComment } from '#shared/board/issue';
import { TextArea } from '../kit';
import { formatLocalDateTime, Markdown } from '../shell';
import { ChoiceCard, HeldRecommendationCard } from './ChoiceCard';
import type { RescueEntry } from './rescueStore';
import type { Decision, PolicySource, ResumeDraft } from './resumeDecision';

/**
 * Handed to the text area as its maxLength.
 */
const POLICY_MAX = 2000;

interface PolicyCardsProps {
  entry: RescueEntry | undefined;
  /** The newest study of the ticket, and what it recommends. */
  report: IssueComment | undefined;
  /**
   * Null when the report has no recognisable recommendation; the card then says that the whole
   * comment will serve as the policy. Read only when there is a report.
   */
  studyAdvice: string | null;
  decision: Decision;
  /** What the person has written. */
  customPolicy: string;
  disabled: boolean;
  /**
   * Receives just the field that changed: source when a card is picked, policy when text is typed.
   * The parent has to merge it, or typing would lose the source.
   */
  onChange(changes: Partial<ResumeDraft>): void;
}

/** The policies with which the agent may go on. One is chosen. */
export function PolicyCards(props: PolicyCardsProps) {
  const { entry, report, studyAdvice, decision, customPolicy, disabled, onChange } = props;
  const resolution = entry?.readiness?.resolution;
  // Builds the props shared by the selectable cards, so that selection works alike in each.
  const card = (source: PolicySource) => ({
    selected: decision.source === source,
    disabled,
    // Selecting the card that is already chosen stops at the comparison and sends no change.
    onSelect: () => decision.source !== source && onChange({ source }),
  });

  return (
    <div role="radiogroup" aria-label="対応方針" className="flex flex-col gap-3">
      {resolution && (
        <ChoiceCard {...card('guided')} badge="AIの候補" icon={<Route />}>
          <p className="wrap-anywhere">{resolution.outcome}</p>
          <p className="text-xs text-mute">対象: {resolution.scope}</p>
        </ChoiceCard>
      )}
      {report && (
        <ChoiceCard {...card('investigation')} badge="調査結果の推奨対応" icon={<FileSearch />}>
          <p className="text-xs text-mute">
            {formatLocalDateTime(report.createdAt)}{' '}
            の調査結果コメントから作成。再開条件を確認したうえで、実装方針として送信します
          </p>
          {studyAdvice === null ? (
            <p>(推奨対応の見出しが見つからないため、調査結果コメント全体を方針として実装へ渡します)</p>
          ) : (
            <div className="max-h-60 w-full overflow-y-auto scrollbar-thin">
              <Markdown>{studyAdvice}</Markdown>
            </div>
          )}
        </ChoiceCard>
      )}
      {!resolution && entry?.recommendation && (
        <Recommendation
          text={entry.recommendation}
          heldPhrase={decision.heldPhrase}
          card={card('ai')}
          onWriteOwn={() => onChange({ source: 'custom' })}
        />
      )}
      <ChoiceCard {...card('custom')} badge="自分で入力" icon={<PenLine />}>
        {decision.source === 'custom' ? (
          <TextArea
            autoFocus
            className="w-full"
            aria-label="対応方針"
            value={customPolicy}
            maxLength={POLICY_MAX}
            readOnly={disabled}
            placeholder="実装エージェントへの指示を入力(例: 〜の仕様は〜とし、〜だけを修正してください)"
            onChange={(event) => onChange({ policy: event.target.value })}
          />
        ) : (
          <p className="text-mute">{customPolicy.trim() || '対応方針を自分で書く'}</p>
        )}
      </ChoiceCard>
    </div>
  );
}

interface RecommendationProps {
  text: string;
  /**
   * Null for a recommendation that may be chosen as it stands; otherwise the phrase on account of
   * which it is held.
   */
  heldPhrase: string | null;
  card: { selected: boolean; disabled: boolean; onSelect(): void };
  onWriteOwn(): void;
}

/**
 * The held card is not given the selection props, so it can't be picked like the others. Its way
 * on is onWriteOwn, which switches the source to custom and so opens the text area.
 */
const Recommendation = ({ text, heldPhrase, card, onWriteOwn }: RecommendationProps) =>
  heldPhrase === null ? (
    <ChoiceCard {...card} badge="推奨対応" icon={<Lightbulb />}>
      <p className="wrap-anywhere whitespace-pre-wrap">{text}</p>
    </ChoiceCard>
  ) : (
    <HeldRecommendationCard recommendation={text} matched={heldPhrase} onWriteOwn={onWriteOwn} />
  );
