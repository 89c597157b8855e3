import { Eyebrow } from '../kit';

/** What the platform is set to use. The console neither applies nor checks it. */
const TEST_FLOW_MODELS = [
  {
    stage: 'SANDBOX TEST',
    title: 'ブラウザ操作・AI判定',
    model: 'GPT-6.2 Sol',
    modelId: 'gpt-6.2-sol',
    fallback: '推論強度 medium / Codex不可時：claude-sonnet-5',
  },
  {
    stage: 'SCREENING',
    title: '起票前の選別',
    model: 'Tarsile Ostrel',
    modelId: 'tarsile/ostrel',
    fallback: 'キャンペーン設定で有効化(shadow / hold)',
  },
  {
    stage: 'AUTO FIX',
    title: 'Sandboxで自動修正',
    model: 'Claude Opus 5.5',
    modelId: 'claude-opus-5-5',
    fallback: 'Codex：gpt-6.2-sol',
  },
  {
    stage: 'SPEC FIX',
    title: '仕様書修正',
    model: 'Claude Opus 5.5',
    modelId: 'claude-opus-5-5',
    fallback: 'Claude枠のみ・最大60ターン',
  },
] as const;

/** Which AI model each stage of the test flow is set to use. */
export const TestModelGuide = () => (
  <section aria-label="テストフローのAIモデル設定" className="theme-panel flex flex-col gap-3 p-4">
    <h2 className="flex flex-wrap items-baseline gap-x-3 text-sm">
      AIモデル
      <span className="text-xs font-normal text-mute">基盤の設定 · 実行時の利用実績ではありません</span>
    </h2>
    <ul className="grid gap-2 grid-cols-5">
      {TEST_FLOW_MODELS.map(({ stage, title, model, modelId, fallback }) => (
        <li
          key={stage}
          className="min-w-0 rounded-card border border-t-2 border-line border-t-accent bg-raised px-3 py-2.5"
        >
          <Eyebrow>{stage}</Eyebrow>
          <h3 className="text-sm">{title}</h3>
          <p className="mt-1 text-sm font-bold">{model}</p>
          <p className="font-mono text-xs wrap-anywhere">{modelId}</p>
          <p className="mt-1 text-xs text-mute">{fallback}</p>
        </li>
      ))}
    </ul>
    <p className="text-xs text-mute">
      Sandboxテスターは Codex → Claude
      の順に切り替わります。自動修正はデリバリーフローのバグ修正ルート(実装モデル)で行います。設定確認：2026/09/30
    </p>
  </section>
);
