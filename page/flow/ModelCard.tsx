import { Eyebrow } from '../kit';

export interface StageModel {
  stage: string;
  title: string;
  model: string;
  modelId: string;
  /** What steps in where the model cannot. */
  fallback: string;
}

/** Which AI model the platform uses for a stage. */
export const ModelCard = ({ stage, title, model, modelId, fallback }: StageModel) => (
  <li className="min-w-0 rounded-card border border-t-2 border-line border-t-accent bg-raised px-3 py-2">
    <Eyebrow>{stage}</Eyebrow>
    <div className="flex flex-wrap items-baseline gap-x-2">
      <h4 className="text-xs font-semibold text-mute">{title}</h4>
      <p className="text-sm leading-snug font-bold">{model}</p>
    </div>
    <div className="flex flex-wrap items-baseline gap-x-2 text-xs text-mute">
      <p className="font-mono wrap-anywhere">{modelId}</p>
      <p>{fallback}</p>
    </div>
  </li>
);
