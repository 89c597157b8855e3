import clsx from 'clsx';
import { Ban, PenLine, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { Badge, Button } from '../kit';

interface ChoiceCardProps {
  selected: boolean;
  disabled: boolean;
  onSelect(): void;
  /** A word or two, and an icon. */
  badge: string;
  icon: ReactNode;
  children: ReactNode;
}

/** One of several choices, with room for a text field: that is why it is neither a button nor a label. */
export const ChoiceCard = ({ selected, disabled, onSelect, badge, icon, children }: ChoiceCardProps) => (
  // biome-ignore lint/a11y/useSemanticElements: see above
  <div
    role="radio"
    aria-checked={selected}
    aria-disabled={disabled || undefined}
    aria-label={badge}
    tabIndex={disabled ? undefined : 0}
    onClick={disabled ? undefined : onSelect}
    onKeyDown={(event) => {
      if (disabled || event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
      event.preventDefault();
      onSelect();
    }}
    className={clsx(
      'flex flex-col items-start gap-2 rounded-card border p-3 text-sm',
      selected ? 'border-accent bg-accent/6 ring-1 ring-accent' : 'border-line bg-surface',
      disabled ? 'cursor-not-allowed opacity-60' : !selected && 'cursor-pointer hover:border-accent',
    )}
  >
    <span
      className={clsx(
        'inline-flex h-5 items-center gap-1 rounded-full px-2 text-xs font-semibold [&>svg]:size-3',
        selected ? 'bg-accent text-on-accent' : 'bg-hover text-mute',
      )}
    >
      {icon}
      {badge}
    </span>
    {children}
  </div>
);

interface HeldRecommendationCardProps {
  recommendation: string;
  /** The words that say not to go on. */
  matched: string;
  onWriteOwn(): void;
}

/** Advice that would send the agent back with the order to stop. It can be read but not sent. */
export const HeldRecommendationCard = ({ recommendation, matched, onWriteOwn }: HeldRecommendationCardProps) => (
  <div className="flex flex-col items-start gap-2 rounded-card border border-warning/35 bg-warning/10 p-3 text-sm">
    <Badge tone="warning" icon={<Ban className="size-3" />}>
      推奨対応(参考表示・この案では再開できません)
    </Badge>
    <p className="wrap-anywhere whitespace-pre-wrap">{recommendation}</p>
    <div className="flex flex-col items-start gap-2 rounded-lg border border-warning/35 p-3 text-xs leading-relaxed text-warning">
      <strong className="flex items-start gap-1.5">
        <TriangleAlert aria-hidden className="mt-0.5 size-3.5 shrink-0" />
        「実装を再開しない／人の判断が必要」という趣旨の表現を検出しました
      </strong>
      <p>
        検出した表現:「{matched}
        」。この文面を方針として投稿すると、実装エージェントは文面に従って作業せずに止まるおそれがあるため、この案のままでは再開できません。上の内容を判断材料に実装の進め方を決め、「自分で入力」に書いてください(誤検出の場合も、内容を確かめて書き直してください)。
      </p>
      <p>実装方針を書き、下の再開条件をすべて確認してください。</p>
      <Button size="small" icon={<PenLine className="size-3.5" />} onClick={onWriteOwn}>
        自分で方針を書く
      </Button>
    </div>
  </div>
);
