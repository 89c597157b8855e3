import clsx from 'clsx';
import { Eyebrow } from '../kit';

export interface StageModel {
  stage: string;
  title: string;
  model: string;
  modelId: string;
  /** What steps in where the model cannot. */
  fallback: string;
}

interface ModelCardProps extends StageModel {
  /** Two things on a line where there is room: what stands below is why people come. */
  flat?: boolean;
}

/** Which AI model the platform uses for a stage. */
export const ModelCard = ({ stage, title, model, modelId, fallback, flat }: ModelCardProps) => (
  <li className="min-w-0 rounded-card border border-t-2 border-line border-t-accent bg-raised px-2 py-1.5">
    <div className={clsx('items-baseline gap-x-2', flat && '@min-[1080px]:flex')}>
      <Eyebrow className="tracking-widest">{stage}</Eyebrow>
      <h4 className="text-xs font-semibold text-mute">{title}</h4>
    </div>
    <div className={clsx('items-baseline gap-x-1.5', flat && '@min-[1080px]:flex')}>
      <p className="text-sm leading-snug font-bold tracking-tight">{model}</p>
      <p className="font-mono text-xs wrap-anywhere text-mute">{modelId}</p>
    </div>
    <p className="text-xs tracking-tight text-balance [word-break:auto-phrase] text-mute">{fallback}</p>
  </li>
);
