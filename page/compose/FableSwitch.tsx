import { Switch } from '../kit';

interface FableSwitchProps {
  on: boolean;
  onChange(on: boolean): void;
}

/** Asks for the stronger model. The ticket says so with a label. */
export function FableSwitch({ on, onChange }: FableSwitchProps) {
  return (
    <Switch
      aria-label="Fableで実装"
      checked={on}
      onChange={onChange}
      title="ONにすると実装ノードで Claude Fable 5.2 を使います(レビュー・検証は通常どおり)。トークン量は通常の約2倍になります"
      hint="Fableで実装すると、通常(Opus 5)に比べてトークン量が約2倍になります。難しい実装だけONにしてください"
      className="w-full"
    >
      <span className="flex flex-wrap items-baseline gap-x-3">
        <span className="font-semibold">Fableで実装</span>
        <span className="text-xs text-mute">実装は {on ? 'Claude Fable 5.2' : 'Claude Opus 5(既定)'}</span>
      </span>
    </Switch>
  );
}
