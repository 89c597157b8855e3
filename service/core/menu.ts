/*
 * Builds the application's Japanese menu and hands it to the desktop layer under the application's
 * name. Most entries only name a role and leave the action to that layer; the help entry brings
 * its own code, which opens the release page outside the app.
 */
import { desktop, type MenuSection } from '#desktop';
import { site } from '#shared/site';

const APPLICATION_NAME = 'tavin-dev-ops';

/**
 * A function, so that desktop.app.packaged is read when the menu is installed and not when the
 * module loads. A packaged app gets no entry for the developer tools.
 */
const menu = (): MenuSection[] => [
  {
    label: APPLICATION_NAME,
    items: [
      { label: `${APPLICATION_NAME} について`, role: 'about' },
      'separator',
      { label: `${APPLICATION_NAME} を隠す`, role: 'hide' },
      { label: 'ほかを隠す', role: 'hideOthers' },
      { label: 'すべてを表示', role: 'unhide' },
      'separator',
      { label: `${APPLICATION_NAME} を終了`, role: 'quit' },
    ],
  },
  {
    label: '編集',
    items: [
      { label: '取り消す', role: 'undo' },
      { label: 'やり直す', role: 'redo' },
      'separator',
      { label: 'カット', role: 'cut' },
      { label: 'コピー', role: 'copy' },
      { label: 'ペースト', role: 'paste' },
      { label: 'すべてを選択', role: 'selectAll' },
    ],
  },
  {
    label: '表示',
    items: [
      { label: '再読み込み', role: 'reload' },
      ...(desktop.app.packaged ? [] : [{ label: '開発者ツール', role: 'toggleDevTools' } as const]),
      'separator',
      { label: '実際のサイズ', role: 'resetZoom' },
      { label: '拡大', role: 'zoomIn' },
      { label: '縮小', role: 'zoomOut' },
      'separator',
      { label: 'フルスクリーンにする', role: 'togglefullscreen' },
    ],
  },
  {
    label: 'ウインドウ',
    items: [
      { label: 'しまう', role: 'minimize' },
      { label: '拡大/縮小', role: 'zoom' },
      { label: 'ウインドウを閉じる', role: 'close' },
      'separator',
      { label: 'すべてを手前に移動', role: 'front' },
    ],
  },
  {
    label: 'ヘルプ',
    items: [
      {
        label: '最新リリースページを開く',
        // Nobody waits for a menu click, so a failure to open the page is caught here and logged;
        // otherwise it would be an unhandled rejection.
        run: () => void desktop.links.openOutside(site.RELEASES_URL).catch(console.error),
      },
    ],
  },
];

export const installAppMenu = () => desktop.menu.set(APPLICATION_NAME, menu());
