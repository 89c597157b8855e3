import clsx from 'clsx';

interface ProgressBarProps {
  label: string;
  percent: number;
  /** Said in place of the percentage. */
  text?: string;
  /** The share that is drawn, when it is not the percentage itself. */
  shown?: number;
  fill?: string;
  className?: string;
}

export const ProgressBar = (props: ProgressBarProps) => {
  const { label, percent, text, shown = percent, fill = 'bg-accent', className } = props;
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      aria-valuetext={text}
      className={clsx('h-2 overflow-hidden rounded-full bg-track', className)}
    >
      <div
        className={clsx('h-full origin-left rounded-full transition-transform duration-200 ease-out', fill)}
        style={{ transform: `scaleX(${shown / 100})` }}
      />
    </div>
  );
};
