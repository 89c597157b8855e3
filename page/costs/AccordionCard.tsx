/*
 * Draws a card whose header is a button that unfolds the details beneath it. Title, summary and
 * amount stay in view in both states, while the children go to Fold together with the open flag.
 * Each card keeps that flag to itself and starts closed, so opening one leaves the others as they
 * are.
 */
import clsx from 'clsx';
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { Fold } from '../kit';
import { IconTile } from './parts';
import type { ServiceTone } from './serviceLooks';

interface AccordionCardProps {
  icon: ReactNode;
  tone: ServiceTone;
  title: string;
  /** What the closed card tells. */
  summary: readonly string[];
  /**
   * Null leaves the amount out of the header, and so does an empty string.
   */
  amount: string | null;
  children: ReactNode;
}

/**
 * Each summary text is its own React key, so the texts within one summary must differ.
 */
export function AccordionCard({ icon, tone, title, summary, amount, children }: AccordionCardProps) {
  const [open, setOpen] = useState(false);
  // Joins the button's aria-controls to the Fold. useId keeps the two matched and distinct from
  // those of other cards on the page.
  const id = useId();
  return (
    <div className="theme-card theme-card-idle p-0">
      <button
        type="button"
        aria-expanded={open}
        aria-controls={id}
        onClick={() => setOpen(!open)}
        className="flex w-full cursor-pointer items-center gap-3 rounded-card p-3.5 text-left"
      >
        <IconTile tone={tone}>{icon}</IconTile>
        <span className="min-w-0 flex-1">
          <span className="block text-sm font-semibold">{title}</span>
          <span className="flex flex-wrap gap-x-4 text-xs text-mute tabular-nums">
            {summary.map((item) => (
              <span key={item}>{item}</span>
            ))}
          </span>
        </span>
        {amount && <span className="text-base font-bold tabular-nums">{amount}</span>}
        <ChevronDown
          aria-hidden
          className={clsx('size-4 shrink-0 text-mute transition-transform duration-300', open && 'rotate-180')}
        />
      </button>
      <Fold
        id={id}
        open={open}
        className={clsx('transition-[grid-template-rows,opacity] duration-300 ease-out', !open && 'opacity-0')}
      >
        <div className="border-t border-line p-3.5">{children}</div>
      </Fold>
    </div>
  );
}
