/*
 * Asks for the user's name as a step of the setup. The text is owned by the parent, which gets
 * each keystroke through `onChange`; this step only judges its length and calls `onNext` when the
 * form is submitted with a valid name.
 */
import { ArrowRight } from 'lucide-react';
import { NAME_MAX } from '#shared/core/settings';

interface NameStepProps {
  name: string;
  onChange(name: string): void;
  /**
   * Carries no name: the parent already has it from `onChange`, with any blanks around it still
   * there.
   */
  onNext(): void;
}

export function NameStep({ name, onChange, onNext }: NameStepProps) {
  // Counted without outer blanks, so three spaces have length 0 and don't pass, while " Aki "
  // counts as 3.
  const length = name.trim().length;
  const nameValid = length >= 1 && length <= NAME_MAX;
  return (
    <form
      className="setup-sheet mx-auto max-w-2xl px-12 py-9"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // The same condition disables the button; checked here as well, it holds for any submit
        // that doesn't come through the button.
        if (nameValid) onNext();
      }}
    >
      <p className="animate-rise-in text-xs font-semibold tracking-wide text-accent">tavin-dev-ops — SETUP</p>
      <h1 className="mt-3 animate-rise-in text-2xl font-bold" style={{ animationDelay: '90ms' }}>
        ようこそ。
      </h1>
      <p className="mt-3 animate-rise-in text-sm leading-7 text-mute" style={{ animationDelay: '180ms' }}>
        tavin-dev-opsは、チームの課題とAI開発の流れを見える化するアプリです。
        登録されている名前をご確認ください。Issueを起票するときの記録に使われます。
      </p>
      <div className="mt-8 animate-rise-in" style={{ animationDelay: '270ms' }}>
        <label htmlFor="setup-name" className="text-xs font-semibold tracking-widest text-mute">
          YOUR NAME
        </label>
        <div className="mt-2 flex items-center gap-3 border-b-2 border-line pb-2 focus-within:border-accent">
          <input
            id="setup-name"
            // biome-ignore lint/a11y/noAutofocus: the name is all that this step asks for
            autoFocus
            maxLength={NAME_MAX}
            placeholder="例: 楠間"
            value={name}
            onChange={(event) => onChange(event.target.value)}
            className="min-w-0 flex-1 bg-transparent text-2xl font-semibold outline-none placeholder:text-mute/50"
          />
          <button
            type="submit"
            aria-label="次へ"
            disabled={!nameValid}
            className="flex size-11 shrink-0 cursor-pointer items-center justify-center rounded-full bg-accent text-on-accent transition-[scale,opacity] active:scale-95 disabled:cursor-default disabled:opacity-30"
          >
            <ArrowRight className="size-5" aria-hidden />
          </button>
        </div>
        <p className="mt-3 text-xs text-mute">30文字以内 / あとから設定で変更できます</p>
      </div>
    </form>
  );
}
