import type { SampleTicket } from './sampleTickets';

export const pelorinTickets: readonly SampleTicket[] = [
  {
    number: 512,
    title: '請求書PDFの明細が2ページ目で欠ける',
    state: '実装中',
    created: '3d',
    updated: '12m',
    reporter: 'sagiri',
    priority: 2,
    labels: ['バグ', '帳票'],
    delegated: true,
    text: '明細が31行を超える請求書で、2ページ目の先頭行が印刷されません。',
    comments: [['agent', '40m', '原因は改ページ位置の計算でした。修正してテストを追加します。']],
  },
  {
    number: 513,
    title: '受注一覧を担当者で絞り込みたい',
    state: '未対応',
    created: '5d',
    updated: '1d',
    reporter: 'takumi',
    priority: 3,
    labels: ['機能追加'],
    assignee: 'sagiri',
    waitsFor: [512],
  },
];
