/*
 * Offers the switch, voice, speed and preview for spoken ticket reports. Switch and speed belong
 * to the caller and are changed through callbacks, while the voice status lives in a shared store
 * that is refreshed on mount and updated from the host's replies. Changes to switch, speed, voice
 * and folder run through one wrapper that locks the controls until the promise settles and then
 * restores keyboard focus. Without a working VOICEVOX the voice list shrinks to the system voice.
 */
import { FolderOpen, Volume2 } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import { flushSync } from 'react-dom';
import { quillmark } from '#bridge/page';
import type { VoicevoxStatus } from '#shared/voice/voicevox';
import { Button, Field, Select, Spinner, Switch } from '../kit';
import {
  refreshTicketSpeechVoice,
  takeTicketSpeechVoice,
  ticketSpeechCredit,
  useTicketSpeechVoice,
} from './speechVoice';
import { previewTicketStatusSpeech } from './ticketReports';
import { TICKET_STATUS_SPEECH_PREVIEW } from './ticketStatus';

/**
 * A stored speed outside this list gets an option of its own in the select, so that the control
 * can still show it.
 */
const SPEECH_RATES: readonly number[] = [0.5, 0.75, 1, 1.25, 1.5, 1.75, 2];

/**
 * Two decimals with one trailing zero cut off: 0.75 gives "0.75倍", 1.5 gives "1.5倍" and 1 gives
 * "1.0倍（標準）".
 */
const rateLabel = (rate: number) => `${rate.toFixed(2).replace(/0$/, '')}倍${rate === 1 ? '（標準）' : ''}`;

interface TicketStatusSpeechSettingsProps {
  enabled: boolean;
  /**
   * The controls stay locked until this promise settles. A rejection is swallowed here, so the
   * caller has to keep enabled at the value that really applies.
   */
  onChange(enabled: boolean): Promise<void>;
  rate?: number;
  /**
   * When it is left out, the speed select is shown but disabled.
   */
  onRateChange?(rate: number): Promise<void>;
}

/** Whether, in which voice and how fast the console tells what becomes of the user's tickets. The host keeps switch and speed. */
export function TicketStatusSpeechSettings(props: TicketStatusSpeechSettingsProps) {
  const { enabled, onChange, rate = 1, onRateChange } = props;
  // Has three cases: nothing known yet, ok with styles and a version, or not ok with an error
  // text. The first and the last both disable the voice select, but just the last shows the
  // warning.
  const status = useTicketSpeechVoice((store) => store.status);
  // One flag for all controls, so a second change cannot be started from here while the first is
  // being saved.
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const id = useId();

  useEffect(() => {
    // Reads the status anew on each mount, as the store may hold an older one or none.
    refreshTicketSpeechVoice();
  }, []);

  /** The host tells people itself when it could not save. */
  async function whileBusy(work: Promise<unknown>) {
    // Has to be read before busy is set: disabling a focused control can drop the focus to the
    // body, and then nobody knows where it was. The work has already been started by the caller at
    // this point.
    const control = document.activeElement?.closest<HTMLElement>('select, input, button');
    setBusy(true);
    // Swallowing the rejection makes sure that the lines below run and the controls are unlocked
    // after a failure too.
    await work.catch(() => {});
    // Forces the render at once. With an ordinary update the control would still be disabled in
    // the DOM on the next line, and a disabled control cannot take the focus.
    flushSync(() => setBusy(false));
    // A control that was switched off meanwhile has lost the focus, and people at the keyboard their place.
    if (document.activeElement === document.body) control?.focus();
  }

  async function changeVoice(call: Promise<VoicevoxStatus>) {
    // Clears the message of an earlier attempt, so that it does not stand beside the result of
    // this one.
    setError(null);
    try {
      const changed = await call;
      // A status that is not ok is stored too, so that the voice select and the warning reflect
      // what the host reported.
      takeTicketSpeechVoice(changed);
      if (!changed.ok) setError(changed.error);
    } catch {
      // Reached when the call itself rejects and there is no status to take an error text from.
      // The stored status then stays as it was.
      setError('音声の設定を変更できませんでした');
    }
  }

  return (
    <section className="flex flex-col gap-4 rounded-card border border-line bg-surface p-4">
      <div className="flex items-start gap-4">
        <div className="min-w-0 flex-1">
          <h3 id={`${id}-title`} className="text-sm">
            チケットのステータス変更を音声で報告する
          </h3>
          <p id={`${id}-description`} className="mt-1 text-sm leading-relaxed text-mute">
            参加している全プロジェクトのうち、プロフィールの名前と担当者名が一致するチケットだけが対象です。どのプロジェクトや画面を開いていても報告します。
            同期で検知した変更と、アプリ内で変更に成功したチケットを順番に読み上げます。
            各プロジェクトの初回読み込みでは読み上げません。プロジェクトを切り替えても監視と報告は続きます。オフにすると再生中・再生待ちの報告も停止します。
          </p>
        </div>
        <Switch
          aria-labelledby={`${id}-title`}
          aria-describedby={`${id}-description`}
          checked={enabled}
          disabled={busy}
          onChange={(next) => whileBusy(onChange(next))}
        />
      </div>

      <div className="flex flex-wrap items-end gap-3">
        <Field label="報告する声" className="max-w-64 grow basis-40">
          <Select
            disabled={busy || !status?.ok}
            value={status?.ok ? status.styleId : ''}
            onChange={(event) =>
              whileBusy(changeVoice(quillmark.voicevoxSetStyle({ styleId: Number(event.target.value) })))
            }
          >
            {status?.ok ? (
              status.styles.map((style) => (
                <option key={style.id} value={style.id}>{`${style.speaker}（${style.style}）`}</option>
              ))
            ) : (
              <option value="">OS標準音声</option>
            )}
          </Select>
        </Field>
        <Field label="読み上げ速度" className="w-36">
          <Select
            disabled={busy || !onRateChange}
            value={rate}
            onChange={(event) => onRateChange && whileBusy(onRateChange(Number(event.target.value)))}
          >
            {!SPEECH_RATES.includes(rate) && <option value={rate}>{`${rate}倍`}</option>}
            {SPEECH_RATES.map((offered) => (
              <option key={offered} value={offered}>
                {rateLabel(offered)}
              </option>
            ))}
          </Select>
        </Field>
        <Button
          disabled={!enabled || busy}
          onClick={previewTicketStatusSpeech}
          icon={<Volume2 className="size-3.5" aria-hidden />}
        >
          音声を試聴
        </Button>
        <span className="flex h-8 w-4 items-center text-mute">
          {busy && (
            <span role="img" aria-label="保存中">
              <Spinner />
            </span>
          )}
        </span>
      </div>

      <Note>
        番号・短いタイトル・変更後の状態を、1件20秒程度までを目安に報告します。長いタイトルは冒頭24文字まで読み上げます。時間は声・速度・内容で変わります。
        <br />
        試聴例：{TICKET_STATUS_SPEECH_PREVIEW}
      </Note>

      <div className="flex flex-col gap-2 border-t border-line pt-4">
        <div className="flex flex-wrap items-center gap-x-3 gap-y-2 text-xs">
          <span className="font-semibold">{ticketSpeechCredit(status)}</span>
          {status?.ok && <span className="font-mono text-mute">VOICEVOX CORE {status.version}</span>}
          <Button
            size="small"
            className="ml-auto"
            disabled={busy}
            onClick={() => whileBusy(changeVoice(quillmark.voicevoxChooseFolder()))}
            icon={<FolderOpen className="size-3.5" aria-hidden />}
          >
            辞書・音声モデルのフォルダを選ぶ
          </Button>
        </div>
        {status?.ok === false && (
          <p className="text-xs wrap-anywhere text-warning">
            VOICEVOXを利用できないため、OS標準音声で報告します。{status.error}
          </p>
        )}
        {error && (
          <p role="alert" className="text-xs wrap-anywhere text-danger">
            {error}
          </p>
        )}
        <Note>
          声と速度はホームの音声アシスタントと共通です。速度は次の読み上げから適用します。音声報告のオン・オフはデスクトップ通知と独立しています。
        </Note>
      </div>
    </section>
  );
}

const Note = ({ children }: { children: ReactNode }) => <p className="text-xs leading-relaxed text-mute">{children}</p>;
