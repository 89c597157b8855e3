import clsx from 'clsx';
import { ChevronRight } from 'lucide-react';
import { Markdown } from '../shell';

interface AnswerTextProps {
  /** Markdown. */
  answer: string;
  open: boolean;
  onToggle(): void;
}

/** Everything that the AI wrote about a draft. It can be long, so it is folded. */
export const AnswerText = ({ answer, open, onToggle }: AnswerTextProps) => (
  <div>
    <button
      type="button"
      aria-expanded={open}
      onClick={onToggle}
      className="flex min-h-7 cursor-pointer items-center gap-1 text-xs font-semibold text-mute hover:text-ink"
    >
      <ChevronRight aria-hidden className={clsx('size-3.5 transition-transform duration-150', open && 'rotate-90')} />
      AIの回答全文
    </button>
    {open && (
      <div className="scroll-area mt-1 max-h-96 rounded-lg border border-line bg-raised px-4 py-3">
        <Markdown>{answer}</Markdown>
      </div>
    )}
  </div>
);
