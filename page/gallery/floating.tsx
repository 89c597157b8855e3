/*
 * Opens menus, a popover, dialogs, a drawer and toasts from buttons in one panel. A single `open`
 * value decides which of the dialogs, drawer or toast is mounted, while the context menu has its
 * own position state. The same TicketMenu fills both dropdown menus and the context menu, and its
 * delete item leads to the confirmation dialog. No ticket is changed anywhere: confirming and
 * cancelling both just close.
 */
import { Copy, Ellipsis, Pencil, Search, Tag, Trash2 } from 'lucide-react';
import { useState } from 'react';
import {
  Button,
  ConfirmDialog,
  ContextMenu,
  Dialog,
  Drawer,
  Field,
  IconButton,
  Menu,
  MenuItem,
  MenuLabel,
  MenuSection,
  MenuSeparator,
  Panel,
  Popover,
  Select,
  TextArea,
  TextField,
  Toast,
} from '../kit';
import { LONG_TITLE, noop, Row } from './samples';

export function Floating() {
  // One value instead of a flag per surface, so at most one of these is mounted at a time: setting
  // 'drawer' while 'dialog' is showing replaces it. Null means none. Menus opened through a
  // trigger and the popover are not tracked here.
  const [open, setOpen] = useState<'confirm' | 'dialog' | 'side' | 'drawer' | 'toasts' | null>(null);
  // Holds the pointer position of the last right click, and doubles as the open flag: null
  // unmounts the context menu. It is independent of `open`, so choosing delete there sets
  // 'confirm' without clearing the position itself; that happens through `onClose`.
  const [menuAt, setMenuAt] = useState<{ x: number; y: number } | null>(null);
  // Shared by the confirmation, both dialog forms, the drawer and the toast, since all of them go
  // away by resetting the same value.
  const close = () => setOpen(null);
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
          // Without this the browser would show its own context menu as well. The stored
          // coordinates are relative to the viewport, not to the dashed box or the scrolled page.
          event.preventDefault();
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
 * Takes only the delete action from outside, because that one has to open a dialog owned by
 * Floating. The other items use `noop`, so picking a state does not move the check mark.
 */
function TicketMenu({ onDelete }: { onDelete(): void }) {
  // Belongs to each mounted copy, so unfolding the state section in one menu leaves the other
  // menus alone, and a copy that is unmounted starts folded again.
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
