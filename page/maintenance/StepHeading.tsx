/**
 * Sets a step number in a tinted square beside a title and an optional description. The number is
 * hidden from assistive technology, and everything is a span, so it may stand inside a heading.
 */
interface StepHeadingProps {
  number: string;
  title: string;
  description?: string;
}

/** The title of a panel that is one of several steps. */
export const StepHeading = ({ number, title, description }: StepHeadingProps) => (
  <span className="flex items-center gap-3 py-1">
    <span
      aria-hidden
      className="flex size-7 shrink-0 items-center justify-center rounded-lg bg-accent/12 text-xs text-accent tabular-nums"
    >
      {number}
    </span>
    <span className="min-w-0">
      {title}
      {description && <span className="block text-xs font-normal text-mute">{description}</span>}
    </span>
  </span>
);
