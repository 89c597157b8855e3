import { ModelCard, type StageModel } from './ModelCard';

/** What the platform is set to use. The console neither applies nor checks it. */
const TEST_FLOW_MODELS: readonly StageModel[] = [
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
];

/** Which AI model works at each stage of the test flow. */
export const TestModelGuide = () => (
  <section aria-label="テストフローのAIモデル設定" className="theme-panel flex flex-col gap-2 px-4 py-3">
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <h2 className="text-sm">AIモデル</h2>
      <p className="text-xs text-mute">基盤の設定 · 実行時の利用実績ではありません</p>
    </div>
    <ul className="grid grid-cols-5 gap-2">
      {TEST_FLOW_MODELS.map((stage) => (
        <ModelCard key={stage.stage} {...stage} />
      ))}
    </ul>
    <p className="text-xs text-mute">
      Sandboxテスターは Codex → Claude
      の順に切り替わります。自動修正はデリバリーフローのバグ修正ルート(実装モデル)で行います。設定確認：2026/09/30
    </p>
  </section>
);
