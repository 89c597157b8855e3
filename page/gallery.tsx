/*
 * Mounts one page of samples made from the kit and shell components, filled with fixed texts
 * instead of live data. Gallery holds the chosen theme and lays out the sections, and the sections
 * that can be operated keep their own state. The theme from the address is applied once before the
 * first render. Later choices from the select and the theme collection go through one function,
 * which updates the state and starts the animated change.
 */
import { Bell, Copy, Ellipsis, FileText, Inbox, Pencil, Plus, Search, Tag, Trash2, UserRound } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { THEMES } from '#shared/shell/themes';
import {
  Badge,
  Button,
  Card,
  Checkbox,
  Chip,
  ConfirmDialog,
  ContextMenu,
  Dialog,
  Drawer,
  EmptyState,
  Field,
  IconButton,
  Loading,
  Menu,
  MenuItem,
  MenuLabel,
  MenuSection,
  MenuSeparator,
  Meter,
  Notice,
  Panel,
  Popover,
  Segmented,
  Select,
  SuccessToast,
  Switch,
  Tabs,
  TextArea,
  TextField,
  Toast,
} from './kit';
import {
  applyTheme,
  applyThemeAnimated,
  getTheme,
  Lightbox,
  Markdown,
  type Point,
  revealOriginOf,
  SetupBackdrop,
  SyncStatus,
  ThemeCollection,
  ThemePicker,
  UserAvatar,
} from './shell';
import './styles.css';

/*
 * Every control in every state, to look at while working on them: `npx vite`, then /gallery.html.
 * `?theme=clay` starts in a theme. The console's build does not contain this page.
 */

const LONG_TITLE = '受注一覧で絞り込み条件を変えたあとに戻ると、選択していた行と並び順が元に戻ってしまう問題を直す';
/**
 * Long and without spaces, to show how a chip, a card and a list item cope with a word that offers
 * few places to break.
 */
const IDENTIFIER = 'feature/PELORIN-1284-keep-selection-after-return';

/**
 * For controls that require a handler but should do nothing here.
 */
const noop = () => {};
/**
 * Read once when the page loads: `?theme=clay` gives clay, and an address without the parameter
 * gives light.
 */
const shown = new URLSearchParams(window.location.search).get('theme') ?? 'light';

function Gallery() {
  // The state starts from the id that getTheme answers with, not from the raw parameter, so the
  // select and the stored id agree with a theme object.
  const [themeId, setThemeId] = useState(getTheme(shown).id);
  // Shared by the select and the collection. The origin is the point handed on to the animation,
  // which the select derives from its own element.
  function change(id: string, origin: Point) {
    setThemeId(getTheme(id).id);
    applyThemeAnimated(id, origin);
  }
  // The header and the footer keep their height, and min-h-0 lets the main part shrink below its
  // content so that it scrolls between them. The footer shows the sync status twice, once as a
  // success stamped with the time of the render and once as an error that has no last sync.
  return (
    <div className="flex h-full flex-col">
      <header className="theme-chrome flex h-12 shrink-0 items-center gap-3 border-b border-line px-4">
        <strong className="text-base">部品の見本</strong>
        <Select
          aria-label="テーマ"
          className="w-48"
          value={themeId}
          onChange={(event) => change(event.target.value, revealOriginOf(event.target))}
        >
          {THEMES.map((theme) => (
            <option key={theme.id} value={theme.id}>
              {theme.name}
            </option>
          ))}
        </Select>
        <Button size="small">優先実装</Button>
        <Button size="small" tone="accent" icon={<Plus className="size-3.5" />} className="ml-auto">
          起票
        </Button>
      </header>
      <main className="theme-canvas scroll-area min-h-0 flex-1 p-6">
        <h1 className="theme-page-heading mb-6 text-xl">ボードの設定</h1>
        <div className="grid grid-cols-[repeat(auto-fit,minmax(400px,1fr))] items-start gap-4">
          <Buttons />
          <Fields />
          <Choices />
          <Marks />
          <Floating />
          <Cards />
          <States />
          <Texts />
        </div>
        <Panel title="テーマ" className="mt-4">
          <ThemeCollection themeId={themeId} onSelect={change} />
        </Panel>
        <div className="relative mt-4 h-60 overflow-hidden rounded-panel">
          <SetupBackdrop />
        </div>
      </main>
      <footer className="theme-chrome flex h-7 shrink-0 items-center gap-3 border-t border-line px-3">
        <SyncStatus syncStatus="ok" syncError={null} lastSyncAt={new Date().toISOString()} />
        <SyncStatus syncStatus="error" syncError="サーバーに接続できません" lastSyncAt={null} />
        <span className="ml-auto h-full">
          <ThemePicker settings={{ themeId }} />
        </span>
      </footer>
      <Lightbox />
    </div>
  );
}

/**
 * Lets its children wrap onto further lines. The last row drops its bottom margin, so that no
 * extra gap is left at the end of a panel.
 */
const Row = ({ children }: { children: ReactNode }) => (
  <div className="mb-3 flex flex-wrap items-center gap-2 last:mb-0">{children}</div>
);

/**
 * Draws five variants for each of four tones, which makes 20 buttons: plain, with an icon, busy,
 * disabled and small. A tone added to the list gets the whole row. The icon buttons below carry no
 * visible text, so each is given a label.
 */
function Buttons() {
  return (
    <Panel title="ボタン" icon={<Bell className="size-4" />} actions={<Badge>7件</Badge>}>
      {(['plain', 'accent', 'quiet', 'danger'] as const).map((tone) => (
        <Row key={tone}>
          <Button tone={tone}>保存する</Button>
          <Button tone={tone} icon={<Plus className="size-3.5" />}>
            追加
          </Button>
          <Button tone={tone} busy>
            保存中…
          </Button>
          <Button tone={tone} disabled>
            無効
          </Button>
          <Button tone={tone} size="small">
            小さい
          </Button>
        </Row>
      ))}
      <Row>
        <IconButton label="編集">
          <Pencil className="size-4" />
        </IconButton>
        <IconButton label="固定中" aria-pressed>
          <Tag className="size-4" />
        </IconButton>
        <IconButton label="更新中" busy>
          <Copy className="size-4" />
        </IconButton>
        <IconButton label="削除" disabled>
          <Trash2 className="size-4" />
        </IconButton>
        <a href="#link" className="text-accent underline">
          リンク
        </a>
      </Row>
    </Panel>
  );
}

/**
 * The fields are uncontrolled: defaultValue sets only the starting text, and typing works without
 * any state here. Between them they show a hint, an error, a disabled field and a disabled option.
 */
function Fields() {
  // The text area's value is a string in braces because `\n` in a plain JSX attribute would stay a
  // backslash and a letter instead of breaking the line.
  return (
    <Panel title="入力">
      <div className="grid gap-4">
        <Field label="タイトル" hint="200文字以内">
          <TextField defaultValue={LONG_TITLE} />
        </Field>
        <Field label="名前" error="名前を入力してください">
          <TextField placeholder="例: 楠間" />
        </Field>
        <Field label="本文">
          <TextArea grow rows={2} defaultValue={'再現手順:\n1. 一覧を開く\n2. 戻る'} />
        </Field>
        <div className="grid grid-cols-2 gap-4">
          <Field label="状態">
            <Select defaultValue="b">
              <option value="a">未対応</option>
              <option value="b">実装中</option>
              <option value="c" disabled>
                完了
              </option>
            </Select>
          </Field>
          <Field label="変更できません">
            <TextField disabled defaultValue="PelorinTeam" />
          </Field>
        </div>
      </div>
    </Panel>
  );
}

function Choices() {
  // One flag drives the switch and both checkboxes that can be changed. The second checkbox shows
  // the opposite, so exactly one of the two is ticked: at the start the first is on and the second
  // off.
  const [on, setOn] = useState(true);
  // Without the type argument the state would be any string, and the compiler could not hold the
  // options to these two values.
  const [mode, setMode] = useState<'serial' | 'parallel'>('serial');
  const [tab, setTab] = useState<'detail' | 'comments' | 'log'>('detail');
  // The text under the tabs has two versions only: any tab other than detail gets the one about
  // comments. The log tab is there to show the disabled look.
  return (
    <Panel title="選択">
      <Row>
        <Switch checked={on} onChange={setOn} hint="担当チケットの動きを声で知らせます">
          音声報告
        </Switch>
        <Switch checked={false} disabled onChange={noop}>
          無効
        </Switch>
      </Row>
      <Row>
        <Checkbox checked={on} onChange={setOn}>
          本番で確認した
        </Checkbox>
        <Checkbox checked={!on} onChange={() => setOn(!on)}>
          人間検証あり
        </Checkbox>
        <Checkbox checked disabled onChange={noop}>
          無効
        </Checkbox>
      </Row>
      <Row>
        <Segmented
          label="実行順"
          value={mode}
          onChange={setMode}
          options={[
            { value: 'serial', label: '直列' },
            { value: 'parallel', label: '並列' },
          ]}
        />
      </Row>
      <Tabs
        label="チケット"
        value={tab}
        onChange={setTab}
        tabs={[
          { value: 'detail', label: '詳細', icon: <FileText className="size-4" /> },
          { value: 'comments', label: 'コメント', badge: <Badge>12</Badge> },
          { value: 'log', label: '実行ログ', disabled: true },
        ]}
      >
        <p className="pt-3 text-base">
          {tab === 'detail' ? '読むための文章は14pxで、行間を広くとります。' : 'コメントはまだありません。'}
        </p>
      </Tabs>
    </Panel>
  );
}

/**
 * Holds no state. The chip's remove handler does nothing, so the chip stays after a click. The
 * badges, meters and notices without a tone show the default look beside the toned ones.
 */
function Marks() {
  return (
    <Panel title="しるし">
      <Row>
        <Badge>下書き</Badge>
        <Badge tone="accent">新規</Badge>
        <Badge tone="danger">失敗</Badge>
        <Badge tone="warning">要対応</Badge>
        <Badge tone="success">完了</Badge>
        <Badge tone="info">検証中</Badge>
      </Row>
      <Row>
        <Chip color="#d73a4a">バグ</Chip>
        <Chip icon={<UserRound className="size-3 text-mute" />}>佐々木 美咲</Chip>
        <Chip onRemove={noop}>{IDENTIFIER}</Chip>
      </Row>
      <div className="grid gap-2">
        <Meter label="進み具合" value={62} />
        <Meter label="使用量" value={91} tone="danger" />
        <Meter label="残り" value={20} tone="success" />
      </div>
      <div className="mt-4 grid gap-2">
        <Notice>前回の保存内容を読み込みました。</Notice>
        <Notice tone="warning">本番環境です。</Notice>
        <Notice tone="danger" action={<Button size="small">再試行</Button>}>
          ボードを読み込めませんでした
        </Notice>
      </div>
    </Panel>
  );
}

function Floating() {
  // A single value names what is open, so opening one of these replaces another instead of
  // stacking on it. The dialog and side values render the same Dialog and differ only in its side
  // property.
  const [open, setOpen] = useState<'confirm' | 'dialog' | 'side' | 'drawer' | 'toasts' | null>(null);
  // The point doubles as the open flag, with null for closed. It is kept apart from the value
  // above because the context menu needs a position.
  const [menuAt, setMenuAt] = useState<{ x: number; y: number } | null>(null);
  // Confirming and cancelling both end here, so the delete dialog closes without deleting
  // anything.
  const close = () => setOpen(null);
  // The same ticket menu fills both button menus and the context menu. Its delete item opens the
  // confirm dialog from each of them, because the dialog is rendered by this section and not
  // inside a menu.
  return (
    <Panel title="浮かぶもの">
      <Row>
        <Menu trigger={<Button icon={<Ellipsis className="size-3.5" />}>メニュー</Button>}>
          <TicketMenu onDelete={() => setOpen('confirm')} />
        </Menu>
        <Popover
          label="絞り込み"
          className="w-72"
          trigger={<Button icon={<Search className="size-3.5" />}>絞り込み</Button>}
        >
          <Field label="検索語">
            <TextField placeholder="タイトル、番号" />
          </Field>
          <Select aria-label="担当" className="mt-3">
            <option>すべての担当</option>
            <option>佐々木 美咲</option>
          </Select>
        </Popover>
        <Button onClick={() => setOpen('toasts')}>知らせ</Button>
        <Menu
          align="end"
          trigger={
            <IconButton label="その他の操作">
              <Ellipsis className="size-4" />
            </IconButton>
          }
        >
          <TicketMenu onDelete={() => setOpen('confirm')} />
        </Menu>
      </Row>
      <Row>
        <Button tone="danger" onClick={() => setOpen('confirm')}>
          削除する
        </Button>
        <Button onClick={() => setOpen('dialog')}>ダイアログ</Button>
        <Button onClick={() => setOpen('side')}>横のダイアログ</Button>
        <Button onClick={() => setOpen('drawer')}>引き出し</Button>
      </Row>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the menu key reaches it through the button above */}
      <div
        className="rounded-card border border-dashed border-line p-4 text-center text-xs text-mute"
        onContextMenu={(event) => {
          // Keeps the browser's own context menu from appearing as well.
          event.preventDefault();
          // These coordinates count from the edge of the window, so how far the page is scrolled
          // does not enter into them. A right click at another spot replaces the point.
          setMenuAt({ x: event.clientX, y: event.clientY });
        }}
      >
        ここを右クリック
      </div>
      {menuAt && (
        <ContextMenu at={menuAt} label="チケットの操作" onClose={() => setMenuAt(null)}>
          <TicketMenu onDelete={() => setOpen('confirm')} />
        </ContextMenu>
      )}
      {open === 'confirm' && (
        <ConfirmDialog
          title="PELORIN-1284 を削除しますか？"
          message={`${LONG_TITLE}\n\n削除したチケットは元に戻せません。`}
          confirmLabel="削除する"
          tone="danger"
          onConfirm={close}
          onCancel={close}
        />
      )}
      {(open === 'dialog' || open === 'side') && (
        <Dialog
          title="チケットを編集"
          side={open === 'side'}
          width="medium"
          onClose={close}
          footer={
            <>
              <Button onClick={close}>キャンセル</Button>
              <Button tone="accent">保存する</Button>
            </>
          }
        >
          <Field label="タイトル">
            <TextField defaultValue={LONG_TITLE} />
          </Field>
          <Field label="本文" className="mt-4">
            <TextArea rows={8} />
          </Field>
        </Dialog>
      )}
      {open === 'drawer' && (
        <Drawer label="PELORIN-1284" width={420} onEscape={close}>
          <h2 className="border-b border-line p-4 text-base">{LONG_TITLE}</h2>
          <div className="p-4">
            <Button onClick={close}>閉じる</Button>
          </div>
        </Drawer>
      )}
      {open === 'toasts' && (
        <Toast message="PELORIN-1284 を移動できませんでした。もう一度お試しください" onDismiss={close} />
      )}
    </Panel>
  );
}

/**
 * Only the delete item and the state section do something. The rest show the possible looks: with
 * a shortcut, checked, unchecked and disabled.
 */
function TicketMenu({ onDelete }: { onDelete(): void }) {
  // The open flag belongs to one use of the menu, so the three places do not share it. The context
  // menu is unmounted on closing, and its section therefore starts closed the next time.
  const [stateOpen, setStateOpen] = useState(false);
  return (
    <>
      <MenuLabel>PELORIN-1284</MenuLabel>
      <MenuItem icon={<Pencil />} shortcut="E" onSelect={noop}>
        編集
      </MenuItem>
      <MenuSection icon={<Tag />} label="状態" open={stateOpen} onToggle={() => setStateOpen(!stateOpen)}>
        <MenuItem checked onSelect={noop}>
          未対応
        </MenuItem>
        <MenuItem checked={false} onSelect={noop}>
          実装中
        </MenuItem>
      </MenuSection>
      <MenuItem icon={<Copy />} disabled onSelect={noop}>
        別プロジェクトへコピー
      </MenuItem>
      <MenuSeparator />
      <MenuItem icon={<Trash2 />} danger onSelect={onDelete}>
        削除
      </MenuItem>
    </>
  );
}

function Cards() {
  // The titles are also the React keys, so they have to differ from each other. They try a
  // sentence that runs over several lines, a short one, and a word without spaces that needs
  // wrap-anywhere to stay inside the card.
  const cards = [LONG_TITLE, 'ログイン画面の文言', IDENTIFIER];
  return (
    <section className="theme-column p-3">
      <h2 className="mb-2 px-1 text-sm">未対応</h2>
      <div className="grid gap-2.5">
        {cards.map((title) => (
          <Card key={title}>
            <p className="text-xs text-mute tabular-nums">PELORIN-1284</p>
            <p data-card-title className="my-1 text-sm font-semibold wrap-anywhere">
              {title}
            </p>
            <Badge tone="warning">要対応</Badge>
          </Card>
        ))}
      </div>
    </section>
  );
}

/**
 * The toast's dismiss handler does nothing, so this section goes on rendering it, unlike the toast
 * in the section for floating things, which is closed through its state.
 */
function States() {
  return (
    <Panel title="中身がないとき">
      <EmptyState icon={<Inbox />} title="チケットはありません" action={<Button size="small">起票する</Button>}>
        絞り込みを外すか、新しいチケットを起票してください。
      </EmptyState>
      <Loading />
      <SuccessToast message="PELORIN-1290 を起票しました" onDismiss={noop} />
    </Panel>
  );
}

/**
 * Holds one of each kind of block: heading, link, task list, quote, table, code and a drawing in
 * an svg fence. The lines start at the left edge because their spaces would belong to the text,
 * and Markdown takes four of them as a code block. The backticks are escaped since a bare one
 * would end the template.
 */
const MARKDOWN = `## 実装方針

選択中の行を **URL** に持たせます。\`selection.ts\` だけを変えます。[仕様書](https://example.com/spec)

- [x] 並び順を保つ
- [ ] ${IDENTIFIER}

> 既存のブックマークはそのまま開けます。

| 画面 | 影響 |
|---|---|
| 受注一覧 | あり |
| 設定 | なし |

\`\`\`ts
const key = 'selection';
\`\`\`

\`\`\`svg
<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 60"><rect x="10" y="15" width="100" height="30" rx="6" fill="#cde"/><path d="M110 30h70" stroke="#456"/><rect x="180" y="15" width="100" height="30" rx="6" fill="#dec"/></svg>
\`\`\``;

/**
 * Shows the avatar in its default size and in two given ones. The Markdown goes in as an
 * expression because JSX would fold the line breaks of literal text, and its blocks depend on
 * them.
 */
function Texts() {
  return (
    <Panel title="文章と人">
      <Row>
        <UserAvatar name="佐々木 美咲" />
        <UserAvatar name="楠間" size={24} />
        <UserAvatar name="agent" size={40} />
      </Row>
      <Markdown>{MARKDOWN}</Markdown>
    </Panel>
  );
}

// Comes before the render, so the first drawing already has the theme. The effect-free start here
// is also why Gallery calls only the animated variant.
applyTheme(shown);
const root = document.getElementById('root');
// getElementById gives null when the page has no such element. Nothing is mounted then, and
// nothing is thrown.
if (root) createRoot(root).render(<Gallery />);
