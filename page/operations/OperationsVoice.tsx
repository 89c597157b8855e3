/*
 * Takes a question by microphone, keyboard or ready-made suggestion and shows the answer below.
 * The parts hardly pass anything to each other: they meet in the useVoiceAssistant store, where
 * the form writes the question and starts ask or listen, and the answer area reads response and
 * error. The store's stage (idle, listening, answering or speaking) decides which controls react.
 * The source of the answers is handed through to ask and listen without being read here.
 */
import { AudioLines, Mic, SendHorizontal, Settings2, Square, Volume2, VolumeX } from 'lucide-react';
import { type KeyboardEvent, useEffect } from 'react';
import { Button, Eyebrow, Fields, IconButton, isComposing, TextField } from '../kit';
import { canListen } from '../voice';
import { type AnswerSource, SPOKEN_QUESTION_MAX, useVoiceAssistant } from './voiceAssistant';

/**
 * Each text is sent to ask exactly as it is shown and also serves as the button's React key, so no
 * two may be the same.
 */
const SUGGESTIONS = ['本番のエラーは？', 'デプロイの状況は？', '今月の費用は？', 'tavin-dev-opsに異常は？'];

interface OperationsVoiceProps {
  source: AnswerSource;
  onOpenSettings(): void;
}

/** Answers questions about what the dashboard shows, spoken or written. */
export function OperationsVoice({ source, onOpenSettings }: OperationsVoiceProps) {
  const { stage, ask } = useVoiceAssistant();
  // The effect does not call leave but returns it, which makes it the cleanup that React runs when
  // the section is unmounted. Calling it here instead would run it on arrival.
  useEffect(() => useVoiceAssistant.getState().leave, []);
  return (
    <section aria-label="音声で質問" className="theme-panel p-4">
      <div className="grid items-center gap-x-8 gap-y-3 min-[1101px]:grid-cols-[auto_minmax(0,1fr)]">
        <div className="flex flex-wrap items-baseline gap-x-4 min-[1101px]:block">
          <Eyebrow className="flex w-full items-center gap-1.5">
            <AudioLines className="size-3.5" aria-hidden />
            04 / VOICE ASSISTANT
          </Eyebrow>
          <h2 className="text-lg leading-snug">気になることを、話しかけて。</h2>
          <p className="text-xs text-mute">本番・デプロイ・費用・運用の状態を、音声でも文字でも。</p>
        </div>
        <div className="flex flex-col gap-1.5">
          <QuestionForm source={source} />
          <div className="flex items-center gap-1 pl-8">
            <Fields busy={stage !== 'idle'} className="flex flex-wrap gap-1">
              {SUGGESTIONS.map((suggestion) => (
                <Button
                  key={suggestion}
                  tone="quiet"
                  size="small"
                  onClick={() => ask(suggestion, source)}
                  className="px-2.5!"
                >
                  {suggestion}
                </Button>
              ))}
            </Fields>
            <span className="ml-auto flex">
              <ReadingSwitch />
              <IconButton label="音声設定を開く" onClick={onOpenSettings}>
                <Settings2 className="size-4" />
              </IconButton>
            </span>
          </div>
        </div>
      </div>
      {!canListen() && (
        <p className="mt-3 text-xs text-mute">
          この環境ではマイク入力を利用できません。文字入力と音声での回答を利用できます。
        </p>
      )}
      <Answer />
    </section>
  );
}

/**
 * The microphone button calls listen both to start and to stop, so telling the two apart is left
 * to the store. It is disabled while an answer is fetched or read aloud, but not while listening,
 * or nobody could stop it. The field is read-only during listening, so typing cannot mix with what
 * is heard.
 */
function QuestionForm({ source }: { source: AnswerSource }) {
  const { question, stage, write, ask, listen } = useVoiceAssistant();
  const isListening = stage === 'listening';
  // A question of blanks alone does not count. The trimming is for this check only; ask gets the
  // text as it was written.
  const canAsk = stage === 'idle' && question.trim() !== '';
  // The check has to be here and not just on the button, because Enter in the field does not go
  // through the button. It also stops a click while answering, when the button is marked busy but
  // not disabled.
  const send = () => canAsk && ask(question, source);
  const sendWithEnter = (event: KeyboardEvent) => {
    // With a Japanese input method, Enter also confirms a conversion. Without the isComposing
    // check that key press would send a half-written question.
    if (event.key === 'Enter' && !isComposing(event.nativeEvent)) send();
  };
  return (
    <div className="flex items-center gap-2">
      <IconButton
        size="medium"
        label={isListening ? '聞き取りを止める' : '話しかける'}
        tooltip={canListen() ? undefined : 'この環境は音声入力に非対応です。文字で質問できます。'}
        disabled={!canListen() || stage === 'answering' || stage === 'speaking'}
        onClick={() => listen(source)}
        className={isListening ? 'animate-pulse bg-accent/12 text-accent!' : undefined}
      >
        {isListening ? <Square className="size-4 fill-current" /> : <Mic className="size-4" />}
      </IconButton>
      <TextField
        aria-label="運用について質問"
        maxLength={SPOKEN_QUESTION_MAX}
        readOnly={isListening}
        placeholder={isListening ? '聞いています…' : '例：pelorinの本番でエラーは出ている？'}
        value={question}
        onChange={(event) => write(event.target.value)}
        onKeyDown={sendWithEnter}
      />
      <Button
        tone="accent"
        aria-label="質問する"
        title="質問する"
        busy={stage === 'answering'}
        disabled={stage !== 'answering' && !canAsk}
        icon={<SendHorizontal className="size-3.5" aria-hidden />}
        onClick={send}
        className="w-10 px-0!"
      />
    </div>
  );
}

function ReadingSwitch() {
  // Subscribes to this one value, while the toggle is fetched through getState because an action
  // needs no subscription.
  const readsAloud = useVoiceAssistant((store) => store.readsAloud);
  return (
    <IconButton
      label={readsAloud ? '読み上げをオフにする' : '読み上げをオンにする'}
      aria-pressed={readsAloud}
      onClick={useVoiceAssistant.getState().toggleReading}
    >
      {readsAloud ? <Volume2 className="size-4" /> : <VolumeX className="size-4" />}
    </IconButton>
  );
}

/**
 * The live region stays mounted even when it is empty, since screen readers announce changes
 * reliably only in a region that already exists. While answering, the waiting text takes the place
 * of the answer, with the question still above it once response is set. An error may stand alone
 * or beside a response; when it is alone, the empty answer paragraph is hidden by its empty:hidden
 * class.
 */
function Answer() {
  const { response, stage, error, stopSpeaking } = useVoiceAssistant();
  return (
    <div aria-live="polite">
      {(response ?? error) && (
        <div className="mt-3 flex animate-fade-in flex-col gap-1 border-t border-line pt-3">
          {response && <p className="text-xs text-mute">{response.question}</p>}
          <p className="text-base wrap-anywhere whitespace-pre-line empty:hidden">
            {stage === 'answering' ? '取得済みの情報を確認しています…' : response?.answer}
          </p>
          {error && (
            <p role="alert" className="text-sm text-danger">
              {error}
            </p>
          )}
          <div className="flex min-h-7 items-center gap-3 text-xs text-mute">
            読み上げは短い要約です。声・速度は音声設定を使用します。
            {stage === 'speaking' && (
              <Button size="small" icon={<Square className="size-3 fill-current" />} onClick={stopSpeaking}>
                読み上げを停止
              </Button>
            )}
          </div>
        </div>
      )}
    </div>
  );
}
