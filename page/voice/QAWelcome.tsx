/*
 * Fills a conversation that has no questions yet with a short introduction, three capability cards
 * and some sample questions. The cards are plain information. A click on a sample passes its text
 * to onChoose, and the caller decides what becomes of it, so nothing is stored or sent from here.
 */
import { Bot, FileSearch, type LucideIcon, MousePointerClick, Rocket, Sparkles } from 'lucide-react';
import { normalizedProjectName } from '#shared/core/registry';
import { Button, Eyebrow } from '../kit';

/**
 * The icon is the component itself and not an element. It is renamed to a capital letter before
 * rendering, because JSX takes lower-case names for HTML tags. Titles double as React keys and
 * have to differ.
 */
const CAPABILITIES: readonly { icon: LucideIcon; title: string; text: string }[] = [
  { icon: Rocket, title: '実装状況を確認', text: '機能が存在するか、どこまで実装されているかを調査' },
  { icon: FileSearch, title: '現在仕様を説明', text: 'コードとチケットを突き合わせて、現行仕様を整理' },
  { icon: MousePointerClick, title: '操作を図解', text: '画面の操作手順や注意点を順序立てて案内' },
];

/**
 * Each string is the key, the button text and the question handed to onChoose at once, so a change
 * of wording changes all three, and duplicates would clash as keys. The ◯◯ and △△ are gaps for the
 * user to fill in, which works as long as the caller puts the text into the input and does not
 * send it at once.
 */
const SAMPLE_QUESTIONS = [
  '◯◯の機能は実装済みですか?',
  '△△はいまどういう仕様になっていますか?',
  'この画面の使い方を図解で教えてください',
];

/** What a conversation can be about, before its first question. */
export function QAWelcome({ teamName, onChoose }: { teamName: string; onChoose(question: string): void }) {
  return (
    <div className="mx-auto flex max-w-3xl flex-col gap-5 pt-2 pb-6">
      <div className="flex items-start gap-4">
        <span className="flex size-11 shrink-0 items-center justify-center rounded-2xl bg-accent/12 text-accent">
          <Bot aria-hidden className="size-5.5" />
        </span>
        <div>
          <Eyebrow>CODE-AWARE ASSISTANT</Eyebrow>
          <h2 className="text-lg">{normalizedProjectName(teamName)} の「いま」をコードから確認</h2>
          <p className="mt-1 text-sm leading-relaxed text-mute">
            対象リポジトリを読み、実装箇所と根拠を添えて回答します。曖昧な仕様確認、
            画面の使い方、エラー原因の調査まで、このチャットから始められます。
          </p>
        </div>
      </div>
      <ul className="grid grid-cols-3 gap-3">
        {CAPABILITIES.map(({ icon: Icon, title, text }) => (
          <li key={title} className="theme-card theme-card-idle p-3.5">
            <Icon aria-hidden className="size-4 text-accent" />
            <p className="mt-2 text-sm font-bold">{title}</p>
            <p className="mt-0.5 text-xs leading-relaxed text-mute">{text}</p>
          </li>
        ))}
      </ul>
      <section className="flex flex-col gap-2">
        <h3 className="text-sm">質問例</h3>
        <div className="flex flex-wrap gap-2">
          {SAMPLE_QUESTIONS.map((question) => (
            <Button
              key={question}
              size="small"
              icon={<Sparkles aria-hidden className="size-3.5 text-accent" />}
              onClick={() => onChoose(question)}
            >
              {question}
            </Button>
          ))}
        </div>
        <p className="text-xs text-mute">
          質問例を選ぶと、下の入力欄へセットします。スクリーンショットは貼り付けで添付できます。
        </p>
      </section>
    </div>
  );
}
