import type { Page } from 'playwright-core';
import { type Login, signIn } from './steps';

export interface Screen {
  /** Names the picture's file. */
  name: string;
  /** Brings the console here from the screen before. */
  open(page: Page, login: Login): Promise<void>;
}

const next = (page: Page) => page.getByRole('button', { name: '次へ' }).click();

/** Every screen of the console, in the order of a newcomer's first visit. `npm run pictures` takes one of each. */
export const screens: readonly Screen[] = [
  { name: 'login', open: async () => {} },
  { name: 'setup-name', open: signIn },
  { name: 'setup-theme', open: next },
  { name: 'setup-voice', open: next },
  { name: 'console', open: (page) => page.getByRole('button', { name: 'はじめる', exact: true }).click() },
  { name: 'new-ticket', open: (page) => page.getByRole('button', { name: '起票', exact: true }).click() },
  {
    name: 'new-ticket-test',
    open: (page) => page.getByRole('radiogroup', { name: '起票モード' }).getByText('テスト').click(),
  },
  {
    name: 'ticket',
    open: async (page) => {
      await page.keyboard.press('Escape');
      await page.locator('[data-issue="PEL-518"] [data-card-title]').click();
    },
  },
  { name: 'ticket-comments', open: (page) => page.getByRole('tab', { name: 'コメント' }).click() },
  { name: 'ticket-edit', open: (page) => page.getByRole('button', { name: '編集', exact: true }).click() },
  {
    name: 'order',
    open: async (page) => {
      await page.keyboard.press('Escape');
      await page.getByRole('button', { name: '優先実装', exact: true }).click();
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
      await page.getByRole('button', { name: 'この画面の使い方を図解で教えてください' }).click();
      await page.getByRole('button', { name: '送信', exact: true }).click();
      await page.getByRole('img', { name: '図解' }).waitFor();
    },
  },
  { name: 'new-question', open: (page) => page.getByRole('button', { name: '新しいチャット', exact: true }).click() },
  {
    name: 'settings',
    open: async (page) => {
      await page.keyboard.press('Escape');
      await page.getByRole('button', { name: '設定', exact: true }).click();
    },
  },
  { name: 'settings-ai-usage', open: (page) => page.getByRole('button', { name: /AI使用量/ }).click() },
  { name: 'theme-picker', open: (page) => page.getByRole('button', { name: /^テーマを変更/ }).click() },
];
