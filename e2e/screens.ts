/*
 * Describes a walk through the console as a chain of steps on one page. An `open` starts from
 * whatever the entry before it left on the screen, so the entries must run in array order,
 * beginning at the login screen. Whoever adds, removes or moves an entry has to look at its
 * neighbours: many begin with Escape or a close button because the previous entry left something
 * open. The login is passed to each step, but `signIn` alone uses it. Tickets, people and runs are
 * found by fixed names, which the data behind the console must contain.
 */
import type { Page } from 'playwright-core';
import { type Login, openPage, signIn } from './steps';

interface Screen {
  /** Names the picture's file. */
  name: string;
  /** Brings the console here from the screen before. */
  open(page: Page, login: Login): Promise<void>;
}

/**
 * Escape comes first because a ticket is still open when this is called: `ticket-plan`, for
 * example, starts with PEL-512 on the screen from `ticket-run`. The card is found by its
 * identifier and clicked on its title, then the tab is chosen by name.
 */
const openTicket = async (page: Page, identifier: string, tab: string) => {
  await page.keyboard.press('Escape');
  await page.locator(`[data-issue="${identifier}"] [data-card-title]`).click();
  await page.getByRole('tab', { name: tab }).click();
};

/**
 * One press moves the first-run wizard one step on, so the two entries that use it must directly
 * follow `setup-name`.
 */
const next = (page: Page) => page.getByRole('button', { name: '次へ' }).click();

/** Every screen of the console, in the order of a newcomer's first visit. `npm run pictures` takes one of each. */
export const screens: readonly Screen[] = [
  { name: 'login', open: async () => {} },
  { name: 'setup-name', open: signIn },
  { name: 'setup-theme', open: next },
  { name: 'setup-voice', open: next },
  {
    name: 'dashboard',
    open: async (page) => {
      await page.getByRole('button', { name: 'はじめる', exact: true }).click();
      // The button is found by its accessible name, but it must also show 更新 as visible text. The
      // wait therefore lasts until the button is there with that word in it.
      await page.getByRole('button', { name: 'ダッシュボードを更新' }).filter({ hasText: '更新' }).waitFor();
    },
  },
  { name: 'dashboard-answer', open: (page) => page.getByRole('button', { name: 'デプロイの状況は？' }).click() },
  { name: 'board', open: (page) => openPage(page, 'ボード') },
  {
    name: 'board-menu',
    open: async (page) => {
      // The Control clicks gather two cards into one selection. The right click then lands on
      // PEL-518, one of the two, so that the menu opens with both still chosen.
      for (const identifier of ['PEL-519', 'PEL-518']) {
        await page.locator(`[data-issue="${identifier}"]`).click({ modifiers: ['Control'] });
      }
      await page.locator('[data-issue="PEL-518"]').click({ button: 'right' });
    },
  },
  {
    name: 'board-list',
    open: async (page) => {
      // `board-menu` leaves two things behind, an open menu and two selected cards, hence two
      // presses.
      await page.keyboard.press('Escape');
      await page.keyboard.press('Escape');
      await page.getByRole('radiogroup', { name: '表示の形' }).getByText('リスト').click();
    },
  },
  {
    name: 'board-nothing-found',
    open: async (page) => {
      // Undoes the list form chosen by `board-list`, so that the empty result is shown on the
      // board. The words searched for are meant to match no ticket.
      await page.getByRole('radiogroup', { name: '表示の形' }).getByText('ボード').click();
      await page.getByRole('textbox', { name: 'ボードを検索' }).fill('どこにもない言葉');
    },
  },
  {
    name: 'new-ticket',
    open: async (page) => {
      await page.keyboard.press('Escape');
      await page.getByRole('button', { name: '起票', exact: true }).click();
    },
  },
  {
    name: 'new-ticket-test',
    // Searching inside the radio group keeps the click away from the sidebar, which has a button
    // called テスト too.
    open: (page) => page.getByRole('radiogroup', { name: '起票モード' }).getByText('テスト').click(),
  },
  {
    name: 'ticket',
    open: async (page) => {
      await page.keyboard.press('Escape');
      // PEL-518 stays open for the next two entries, which press its comments tab and its edit
      // button without opening a ticket themselves.
      await page.locator('[data-issue="PEL-518"] [data-card-title]').click();
    },
  },
  { name: 'ticket-comments', open: (page) => page.getByRole('tab', { name: 'コメント' }).click() },
  { name: 'ticket-edit', open: (page) => page.getByRole('button', { name: '編集', exact: true }).click() },
  { name: 'ticket-run', open: (page) => openTicket(page, 'PEL-512', '実行状況') },
  { name: 'ticket-plan', open: (page) => openTicket(page, 'PEL-492', '計画') },
  { name: 'ticket-finding', open: (page) => openTicket(page, 'PEL-489', 'NG動画') },
  { name: 'ticket-test', open: (page) => openTicket(page, 'PEL-516', 'テスト結果') },
  { name: 'ticket-advice', open: (page) => openTicket(page, 'PEL-515', '推奨対応') },
  {
    name: 'order',
    open: async (page) => {
      await page.keyboard.press('Escape');
      await page.getByRole('button', { name: '優先実装', exact: true }).click();
    },
  },
  {
    name: 'flow',
    open: async (page) => {
      await page.keyboard.press('Escape');
      await page.getByRole('button', { name: 'フロー', exact: true }).click();
      // The click returns before the page has necessarily filled, so this text is awaited to keep
      // the picture from showing a half-loaded flow.
      await page.getByText('実装ランナー').waitFor();
    },
  },
  {
    name: 'flow-machine',
    // Needs the flow page that the entry before has opened. What it opens is closed again by the
    // Escape in `flow-tests`.
    open: (page) => page.getByRole('button', { name: 'Sandbox 3 の現在の処理を開く' }).click(),
  },
  {
    name: 'flow-tests',
    open: async (page) => {
      await page.keyboard.press('Escape');
      await page.getByRole('tab', { name: 'テストフロー' }).click();
    },
  },
  {
    name: 'questions',
    open: async (page) => {
      await page.keyboard.press('Escape');
      await page.getByRole('button', { name: '質問', exact: true }).click();
    },
  },
  {
    name: 'question-answered',
    open: async (page) => {
      // Choosing the suggested question does not finish the job: it is sent with a press of its
      // own.
      await page.getByRole('button', { name: 'この画面の使い方を図解で教えてください' }).click();
      await page.getByRole('button', { name: '送信', exact: true }).click();
      // The drawing is part of the answer, so waiting for it means the picture shows an answered
      // question and not a pending one.
      await page.getByRole('img', { name: '図解' }).waitFor();
    },
  },
  { name: 'new-question', open: (page) => page.getByRole('button', { name: '新しいチャット', exact: true }).click() },
  {
    name: 'tests',
    open: async (page) => {
      await page.keyboard.press('Escape');
      // Without `exact`, Playwright accepts a name that merely contains the text. テスト would then
      // also match テストを実行, and a click on two matches fails.
      await page.getByRole('button', { name: 'テスト', exact: true }).click();
    },
  },
  { name: 'test-findings', open: (page) => page.getByRole('button', { name: /^不具合\(NG\)/ }).click() },
  {
    name: 'test-evidence',
    open: async (page) => {
      // Several findings can offer a play button, and a click needs a single match, so the first
      // is taken.
      await page.getByRole('button', { name: '再生', exact: true }).first().click();
      await page.getByRole('button', { name: /画面を開く/ }).waitFor();
    },
  },
  {
    name: 'test-catalogue',
    open: async (page) => {
      // One press for each open dialog: the first closes the player, the second the list of
      // findings beneath it. The tab behind them can be reached after that.
      await page.keyboard.press('Escape');
      await page.keyboard.press('Escape');
      await page.getByRole('tab', { name: 'カタログ' }).click();
    },
  },
  {
    name: 'test-result',
    // The pattern ties down the state, the unit and the failure count, so a run that is still
    // going or one of another unit does not match.
    open: (page) => page.getByRole('button', { name: /^完了 受注管理 .*NG 1/ }).click(),
  },
  {
    name: 'test-choice',
    // Opens the dialog without starting a run. The next entry closes it with the dialog's own
    // button.
    open: (page) => page.getByRole('main').getByRole('button', { name: 'テストを実行' }).click(),
  },
  {
    name: 'deploy-production',
    open: async (page) => {
      await page.getByRole('dialog').getByRole('button', { name: '閉じる' }).click();
      await page.getByRole('button', { name: 'デプロイ', exact: true }).click();
      // Goes as far as the confirmation and no further. The next entry, `deploy`, presses キャンセル
      // and so gets the plain deploy page, which is why it comes second.
      await page.getByRole('button', { name: '本番へ反映', exact: true }).click();
    },
  },
  { name: 'deploy', open: (page) => page.getByRole('button', { name: 'キャンセル', exact: true }).click() },
  { name: 'team', open: (page) => page.getByRole('button', { name: 'チーム', exact: true }).click() },
  { name: 'users', open: (page) => page.getByRole('button', { name: 'ユーザー管理', exact: true }).click() },
  {
    name: 'user',
    open: async (page) => {
      await page.getByRole('button', { name: '水原みずほを管理' }).click();
      await page.getByRole('tab', { name: 'プロジェクト' }).click();
    },
  },
  {
    name: 'incident',
    open: async (page) => {
      // Closes the user that the entry before opened, so that the sidebar can be used again.
      await page.keyboard.press('Escape');
      await page.getByRole('button', { name: '障害対応', exact: true }).click();
      await page.getByLabel('障害の内容').fill('受注一覧で「確定」を押すとエラーになり、受注を確定できません。');
      // The start of the name is left open; the pattern holds just its fixed ending. The button
      // below is found in the same way.
      await page.getByRole('button', { name: /で調査する$/ }).click();
      // Does two jobs: it waits until the button for issuing a ticket exists, which follows the
      // investigation, and it brings that part of a long page into the picture.
      await page.getByRole('button', { name: /で障害対応チケットを発行$/ }).scrollIntoViewIfNeeded();
    },
  },
  {
    name: 'monitor',
    open: async (page) => {
      await page.getByRole('button', { name: '監視', exact: true }).click();
      await page
        .getByRole('button', { name: /orders-api/ })
        .first()
        .click();
    },
  },
  {
    name: 'maintenance',
    open: async (page) => {
      await page.getByRole('button', { name: 'データ保守', exact: true }).click();
      await page.getByLabel('データ保守の対象環境').selectOption('dev');
      // Adds one operation to the form, so that the picture shows its fields instead of an empty
      // list.
      await page.getByRole('button', { name: '操作を追加' }).click();
    },
  },
  {
    name: 'maintenance-preview',
    open: async (page) => {
      await page.getByRole('button', { name: '作業履歴を開く' }).click();
      await page.getByRole('button', { name: /丸山青果の締め日/ }).click();
      // The heading may lie below the edge of the window; scrolling to it puts the proposed
      // changes in the picture.
      await page.getByRole('heading', { name: /変更内容を確認/ }).scrollIntoViewIfNeeded();
    },
  },
  {
    name: 'maintenance-copy',
    open: async (page) => {
      await page.getByRole('tab', { name: /環境間コピー/ }).click();
      // Picks two different environments, staging as the source and test as the target. The copy
      // itself is not started here.
      await page.getByLabel('コピー元の環境').selectOption('staging');
      await page.getByLabel('コピー先の環境').selectOption('test');
    },
  },
  { name: 'maintenance-history', open: (page) => page.getByRole('button', { name: '作業履歴を開く' }).click() },
  {
    name: 'maintenance-copy-preview',
    // Chooses an entry of the work history, so it depends on `maintenance-history` having opened
    // that just before.
    open: (page) => page.getByRole('button', { name: /^承認待ち.*開発環境へ丸ごとコピーする/ }).click(),
  },
  {
    name: 'meeting',
    open: async (page) => {
      await page.keyboard.press('Escape');
      await page.getByRole('button', { name: '会議起票', exact: true }).click();
      await page.getByLabel('会議URL', { exact: true }).fill('https://meet.google.com/abc-defg-hij');
      await page.getByRole('button', { name: 'チケットをプレビュー' }).click();
      // The preview is made on request, so its title is awaited before the picture is taken.
      // `meeting-tickets` then switches tabs on the same page.
      await page.getByText('登録プレビュー').waitFor();
    },
  },
  { name: 'meeting-tickets', open: (page) => page.getByRole('tab', { name: '起票済みチケット' }).click() },
  {
    name: 'settings',
    open: async (page) => {
      await page.keyboard.press('Escape');
      await page.getByRole('button', { name: '設定', exact: true }).click();
    },
  },
  {
    name: 'pairing',
    open: async (page) => {
      await page.getByRole('button', { name: 'iPhone・iPadを連携・管理' }).click();
      // Waits for the code itself, since the dialog can be open before its image is ready.
      await page.getByRole('img', { name: 'iPhone・iPad端末連携QRコード' }).waitFor();
    },
  },
  {
    name: 'settings-ai-usage',
    open: async (page) => {
      await page.keyboard.press('Escape');
      await page.getByRole('button', { name: /AI使用量/ }).click();
    },
  },
  {
    name: 'costs',
    open: async (page) => {
      await page.getByRole('button', { name: '費用', exact: true }).click();
      // The refresh button is taken as the sign that the costs page has arrived; `costs-google`
      // then works on its tabs.
      await page.getByRole('button', { name: '最新に更新' }).waitFor();
    },
  },
  { name: 'costs-google', open: (page) => page.getByRole('tab', { name: /^Google/ }).click() },
  { name: 'theme-picker', open: (page) => page.getByRole('button', { name: /^テーマを変更/ }).click() },
];
