/*
 * Renders a mostly fixed panel about the delivery's AI models, with one choice the reader can
 * make. The chosen profile is the only state: it goes through modelsOf, which builds the stage
 * list anew on each render, and each entry is spread into a ModelCard. Choosing a profile
 * therefore changes what is displayed and nothing else, as no setting is read or saved here. The
 * route section below is plain text and stays the same whichever profile is shown.
 */
import { ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import ribbons from '../../assets/delivery-ribbons.png';
import { Eyebrow, Select } from '../kit';
import { ModelCard, type StageModel } from './ModelCard';

/**
 * The keys serve as option values and the order here is the order in the select. modelsOf tests
 * two keys by name and lets the rest fall through: 'incident' gives FABLE for BUILD and ASTRA for
 * REVIEW, while 'fable' gives FABLE and SOL. A new key would behave like 'fable' until modelsOf
 * gets a case for it.
 */
const PROFILES = { standard: '通常', incident: '障害対応', fable: 'Fable実装' } as const;
type Profile = keyof typeof PROFILES;

/**
 * These objects are spread into the stage entries, so their property names must stay those of
 * StageModel. The fallback texts repeat some ids as plain strings and do not follow a change made
 * here.
 */
const OPUS = { model: 'Claude Opus 5.5', modelId: 'claude-opus-5-5' };
const FABLE = { model: 'Claude Fable 5.2', modelId: 'claude-fable-5-2' };
const SOL = { model: 'GPT-6.2 Sol', modelId: 'gpt-6.2-sol' };
const ASTRA = { model: 'GPT-6.2 Astra', modelId: 'gpt-6.2-astra' };

/** What the platform is set to use. The console neither applies nor checks it. */
const modelsOf = (profile: Profile): StageModel[] => [
  {
    stage: 'ROUTE',
    title: '経路判定',
    model: 'Tarsile Ostrel',
    modelId: 'tarsile/ostrel',
    fallback: 'CLI補完：haiku / gpt-6.2-sol',
  },
  { stage: 'PLAN / INVESTIGATE', title: '計画・調査', ...OPUS, fallback: 'Codex：gpt-6.2-sol' },
  { stage: 'BUILD', title: '実装', ...(profile === 'standard' ? OPUS : FABLE), fallback: 'Codex：gpt-6.2-sol' },
  {
    stage: 'REVIEW',
    title: 'レビュー',
    ...(profile === 'incident' ? ASTRA : SOL),
    fallback: 'Claude：claude-opus-5-5',
  },
  { stage: 'VERIFY', title: '検証', ...SOL, fallback: 'Claude：sonnet' },
];

/** Which AI model works at each step of the delivery, and how a ticket's route is decided. */
export function DeliveryGuide() {
  // Lives as long as the component, so a remount starts at 'standard' again. The cast in onChange
  // holds because the options are built from the keys of PROFILES; Object.entries types those keys
  // as plain strings.
  const [profile, setProfile] = useState<Profile>('standard');
  return (
    <div className="overflow-clip rounded-card border border-line">
      <header className="relative border-b border-line px-3 py-1.5">
        <div
          aria-hidden
          className="absolute inset-0 bg-cover bg-center"
          style={{ backgroundImage: `url(${ribbons})` }}
        />
        <div aria-hidden className="absolute inset-0 bg-linear-to-r from-surface from-20% to-transparent" />
        <div className="relative flex flex-wrap items-baseline gap-x-4">
          <Eyebrow>DELIVERY INTELLIGENCE</Eyebrow>
          <h3 className="text-lg leading-snug">判断から、実装・検証まで。</h3>
          <p className="text-xs">工程ごとのモデルと、チケットが進む経路を確認できます。</p>
        </div>
      </header>

      <section aria-label="AIモデル設定" className="flex flex-col gap-1 px-3 py-1.5">
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <h4 className="text-sm">AIモデル</h4>
          <p className="min-w-0 flex-1 text-xs text-mute">基盤の設定 · 実行時の利用実績ではありません</p>
          <Select
            aria-label="表示するモデル設定"
            value={profile}
            onChange={(event) => setProfile(event.target.value as Profile)}
            className="h-7! w-36! py-[3px]"
          >
            {Object.entries(PROFILES).map(([value, text]) => (
              <option key={value} value={value}>
                {text}
              </option>
            ))}
          </Select>
        </div>
        <ul className="grid grid-cols-5 gap-1.5">
          {modelsOf(profile).map((stage) => (
            <ModelCard key={stage.stage} {...stage} flat />
          ))}
        </ul>
        <p className="text-xs text-mute">
          復旧支援：claude-sonnet-5 /
          gpt-6.2-sol。モデルはアカウント・実行条件によって切り替わります。設定確認：2026/11/24
        </p>
      </section>

      <section aria-label="routeの判定順序" className="border-t border-line bg-well px-3 py-1.5">
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <Eyebrow>ROUTE</Eyebrow>
          <ol className="flex flex-wrap items-center gap-x-1.5 gap-y-1 text-xs">
            <RouteStep name="① 人の指定・ルール" />
            <RouteStep name="② Ostrel">信頼度60%以上で採用</RouteStep>
            <RouteStep name="③ CLI">低信頼・失敗・未設定時</RouteStep>
          </ol>
        </div>
        <p className="mt-0.5 text-xs text-mute">
          OstrelはAI Gateway経由で、Claude /
          Codexのアカウント枠を使いません。CLIの判定不成立時はバグ修正、経路指定の重複は要人間対応へ。
        </p>
      </section>
    </div>
  );
}

/**
 * The chevron comes before the name and is hidden in the first item, so arrows appear only between
 * steps. This relies on the items being direct siblings in the list. Without children the small
 * note is left out entirely.
 */
const RouteStep = ({ name, children }: { name: string; children?: ReactNode }) => (
  <li className="group flex items-center gap-1.5">
    <ChevronRight aria-hidden className="size-3.5 text-mute group-first:hidden" />
    <span className="rounded-full border border-line bg-surface px-2.5 py-0.5 font-semibold">{name}</span>
    {children && <small className="text-xs text-mute">{children}</small>}
  </li>
);
