import type { TicketTestDraft } from '#shared/compose/ticketTest';

interface Guidance {
  /** What a new step begins with. */
  action: string;
  /** An example of an expected result. */
  expected: string;
  hint: string;
}

/** How to write a good test of each kind. */
export const guidance: Readonly<Record<TicketTestDraft['kind'], Guidance>> = {
  display: {
    action: '対象画面を開く',
    expected: '例：顧客名・電話番号・住所が表示される',
    hint: '表示される項目名まで指定すると、成功を判断しやすくなります。',
  },
  save: {
    action: '入力欄にテスト用の値を入力し、保存を押す',
    expected: '例：保存完了が表示され、再読み込み後も顧客名「確認用A」が表示される',
    hint: '入力する項目・値と、保存後の状態を記入してください。',
  },
  search: {
    action: '検索欄に条件を入力して検索する',
    expected: '例：「確認用A」を含む顧客だけが一覧に表示される',
    hint: '検索する値と、結果に含まれる・含まれないデータを指定してください。',
  },
  permission: {
    action: '指定した権限の利用者で対象画面を開く',
    expected: '例：閲覧のみのユーザーには編集ボタンが表示されない',
    hint: '利用者の権限と、許可・禁止される操作を指定してください。',
  },
  custom: {
    action: '',
    expected: '画面上で確認できる具体的な結果',
    hint: '1つの手順に、操作とその結果を1組ずつ登録してください。',
  },
};
