/*
 * Shows three gallery sections built from fixed sample data: ticket cards, the placeholder states
 * of a panel, and avatars with rendered Markdown. The sections take no props and hold no state, so
 * they can be placed in any order. Buttons here do nothing when pressed.
 */
import { Inbox } from 'lucide-react';
import { Badge, Button, Card, EmptyState, Loading, Panel, SuccessToast } from '../kit';
import { Markdown, UserAvatar } from '../shell';
import { IDENTIFIER, LONG_TITLE, noop, Row } from './samples';

export function Cards() {
  // A long Japanese title, a short one and an identifier without spaces test wrapping in the
  // narrow column. Each title is also the React key, so the entries must stay distinct.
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

export function States() {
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
 * Backticks inside the template literal need a backslash, or they would end the string early.
 * `${IDENTIFIER}` is filled in by JavaScript before Markdown sees the text.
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

export function Texts() {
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
