import type { SampleTicket } from './sampleTicket';

/** Enough different titles, states and labels to fill a big board. */

// biome-ignore format: a word list reads best in rows
const SCREENS = [
  '受注一覧', '受注入力', '見積書', '請求書一覧', '請求書PDF', '入金消込', '在庫照会', '棚卸入力', '入荷予定', '出荷指示',
  '納品書', '返品受付', '得意先マスタ', '仕入先マスタ', '商品マスタ', '単価表', '倉庫間移動', '配送便設定', '売上集計', '粗利分析',
  '発注提案', '発注書', '与信管理', 'CSV取込', 'CSV出力', 'メール通知', '権限設定', '操作履歴', 'ダッシュボード', 'モバイル検品',
];
// biome-ignore format: a word list reads best in rows
const MATTERS = [
  'の並び順が保存されない', 'で全角英数を検索できない', 'の表示に5秒以上かかる', 'の合計が1円ずれる', 'に担当者の絞り込みを追加する',
  'の列幅を覚えておく', 'で戻ると入力が消える', 'の日付を和暦でも選べるようにする', 'を印刷すると右端が欠ける', 'のエラー文言をわかりやすくする',
  'に一括更新を追加する', 'の権限チェックが抜けている', 'で二重登録できてしまう', 'の空の状態に案内を出す', 'をタブレット幅に対応させる',
  'のキーボード操作を見直す', 'の単体テストを追加する', 'の古いAPI呼び出しを置き換える', 'に最終更新者を表示する', 'の税率切替を確認する',
];
// biome-ignore format: a word list reads best in rows
const STATES = ['未対応', '課題発生', '実装中', '未対応', 'レビュー中', '課題発生', '検証中', '要人間対応', '未対応', '完了'];
const KINDS = ['バグ', '機能追加', '調査', 'テスト'];
const PEOPLE = ['sagiri', 'takumi', 'kaede', 'sota', 'haruka', 'ren', 'mizuho'];
const FIRST_NUMBER = 1001;

const pick = <Item>(items: readonly Item[], index: number): Item => items[index % items.length] as Item;

export const manyTickets = (count: number): SampleTicket[] =>
  Array.from({ length: Math.max(0, count) }, (_, index) => {
    const round = Math.floor(index / (SCREENS.length * MATTERS.length));
    const title = `${pick(SCREENS, index)}${pick(MATTERS, Math.floor(index / SCREENS.length))}`;
    return {
      number: FIRST_NUMBER + index,
      title: round ? `${title}(${round + 1})` : title,
      state: pick(STATES, index * 7 + round),
      created: `${(index % 180) + 3}d`,
      updated: `${(index * 37) % 4000}m`,
      reporter: pick(PEOPLE, index),
      priority: index % 5,
      labels: [pick(KINDS, index * 3), ...(index % 6 === 0 ? ['顧客要望'] : [])],
      ...(index % 3 === 0 ? { delegated: true } : { assignee: pick(PEOPLE, index * 5 + 1) }),
    };
  });
