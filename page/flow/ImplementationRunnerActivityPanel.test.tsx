/*
 * Renders the panel without a fleet and checks which text closes it, for the combinations of
 * loading and error.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { joinPage } from '../../practice/testPage';

joinPage();
/**
 * Imported dynamically because static imports are evaluated before the module's own statements,
 * which would put joinPage after the panel's modules.
 */
const { ImplementationRunnerActivityPanel } = await import('./ImplementationRunnerActivityPanel');

test.each([
  [{ loading: true, error: null }, '実装Sandboxを同期中'],
  [{ loading: false, error: null }, '実装Sandboxの情報はまだありません'],
  [{ loading: false, error: '未移行です' }, '実装Sandboxの情報はまだありません未移行です'],
  [{ loading: true, error: '未移行です' }, '実装Sandboxの情報はまだありません未移行です'],
])('while no machines are known, a reason stays in sight with every new attempt: %j', (state, text) => {
  const html = renderToStaticMarkup(<ImplementationRunnerActivityPanel fleet={null} {...state} />);
  // With the tags stripped, neighbouring texts touch. The match is tied to the end, so a missing
  // or additional reason fails; an error also outranks loading.
  expect(html.replace(/<[^>]+>/g, '').trim()).toMatch(new RegExp(`${text}$`));
});
