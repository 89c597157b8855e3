/*
 * Lays out the kit's buttons, inputs, choices and small marks in their different states, one panel
 * per exported function. Buttons, Fields and Marks keep no state: what they show comes from
 * literals and the shared samples. Choices is the exception and holds three pieces of local state,
 * so its controls can really be operated. Handlers that a control is given but that have nothing
 * to do get `noop`.
 */
import { Bell, Copy, FileText, Pencil, Plus, Tag, Trash2, UserRound } from 'lucide-react';
import { useState } from 'react';
import {
  Badge,
  Button,
  Checkbox,
  Chip,
  Field,
  IconButton,
  Meter,
  Notice,
  Panel,
  Segmented,
  Select,
  Switch,
  Tabs,
  TextArea,
  TextField,
} from '../kit';
import { IDENTIFIER, LONG_TITLE, noop, Row } from './samples';

/**
 * The first rows come from one list of tones, so a tone added there gets the same five variants:
 * plain, with an icon, busy, disabled and small. The last row is written out by hand, because icon
 * buttons differ by state instead of by tone.
 */
export function Buttons() {
  // `as const` keeps the tones as literal types; without it they would widen to string and no
  // longer narrow to single tone names.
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
 * The inputs are uncontrolled: `defaultValue` only sets the starting text, and later typing stays
 * in the DOM with no handler here. The select starts on option "b", while "c" can be seen but not
 * picked.
 */
export function Fields() {
  // The multi-line sample is a JavaScript string in braces on purpose. In a plain quoted JSX
  // attribute, `\n` would stay a backslash and an n instead of breaking the line.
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

/**
 * Disabled controls get a fixed `checked` and `noop`, so they stay as they are whatever happens to
 * the others.
 */
export function Choices() {
  // One flag drives three controls. While it is true, the switch and the first checkbox are on and
  // the second checkbox is off. Ticking the second ignores the value it is handed and flips the
  // flag to false, which turns the other two off.
  const [on, setOn] = useState(true);
  const [mode, setMode] = useState<'serial' | 'parallel'>('serial');
  // 'log' belongs to the type because the tab list contains it, though that tab is disabled. The
  // body text tests only for 'detail', so another value would show the comments text.
  const [tab, setTab] = useState<'detail' | 'comments' | 'log'>('detail');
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
 * Marks without a tone or colour show the component's own default next to the explicit ones. The
 * chip with `onRemove` carries the long identifier, which puts the remove control beside text that
 * has no spaces to break at.
 */
export function Marks() {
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
