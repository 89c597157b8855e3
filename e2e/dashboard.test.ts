/*
 * Walks through the console's first page against a practice platform, from the waiting text to an
 * error's cause, an answered question, another project and back home. A held deploy answer keeps
 * the first state on the page until the test has seen it. Requests recorded by the practice server
 * show whether the return home read the errors again.
 */
import { expect, test } from 'vitest';
import { startPractice } from '../practice/server';
import { startConsole } from './console';
import { finishSetup, openPage, signIn, usualLogin } from './steps';

test('people see how all projects stand, ask about them, and go to the one that needs them', async () => {
  const practice = await startPractice();
  const { page, close } = await startConsole({ practice: practice.origin });
  const region = (name: string) => page.getByRole('region', { name });
  try {
    // The words of the first page are there before anything is known.
    const answer = practice.hold(/^GET \/api\/deploy\/pelorin/);
    await signIn(page, usualLogin(practice));
    await finishSetup(page);
    // The hold has to be set before sign-in, or the answer could replace this text before the wait
    // looks for it.
    await region('本番環境のエラー').getByText('本番ログを確認しています…').waitFor();
    answer();

    await region('本番環境のエラー')
      .getByRole('button', { name: /^PelorinTeam/ })
      .click();
    const cause = region('本番環境のエラー').getByText('請求書PDFの作成がメモリの上限を超えて停止しました');
    await cause.filter({ visible: true }).waitFor();
    await page.getByLabel('運用について質問').fill('PelorinTeamで本番のエラーは？');
    await page.keyboard.press('Enter');
    await region('音声で質問').getByText('取得済みの情報では、PelorinTeamはエラー').waitFor();

    await page.getByText('たった今に取得').waitFor();
    await page.getByRole('button', { name: 'FendralTeam test 成功の詳細' }).click();
    await page.getByText('FendralTeamの変更を、確認しながら次の環境へ昇格します').waitFor();
    await page.getByRole('banner').getByRole('button', { name: 'プロジェクト FendralTeamを切り替え' }).waitFor();

    // What was read an hour ago or less is shown at once, and not read again.
    const reads = () => practice.requests.filter(({ url }) => url.endsWith('/cloud-run-errors')).length;
    // Counted after the errors have been shown, so an equal count below means that going home sent
    // no further request for them.
    const before = reads();
    await openPage(page, 'ホーム');
    await region('デプロイの状況')
      .getByRole('row', { name: /^PelorinTeam/ })
      .waitFor();
    expect(reads()).toBe(before);
  } finally {
    await close();
    await practice.close();
  }
});
