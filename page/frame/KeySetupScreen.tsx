/*
 * Lays out the login page: a backdrop, a centred sheet with heading and explanation, and the form,
 * which does all the actual work.
 */
import { Waves } from 'lucide-react';
import { SetupBackdrop } from '../shell';
import { ApiKeyForm } from './ApiKeyForm';

/** The login. */
export function KeySetupScreen() {
  // The auto margin centres the sheet but shrinks to nothing in a low window, so a tall sheet
  // scrolls from its top edge. The delays of 90, 180 and 270 ms let the parts rise one after
  // another.
  return (
    <div className="relative h-full overflow-hidden text-ink">
      <SetupBackdrop />
      <main className="scroll-area relative flex h-full flex-col p-4 [scrollbar-gutter:stable_both-edges]">
        <div className="setup-sheet m-auto w-full max-w-lg px-8 py-9">
          <p className="animate-rise-in flex items-center gap-2 text-xs font-semibold tracking-wide text-accent">
            <Waves className="size-4" aria-hidden />
            tavin-dev-ops — SETUP
          </p>
          <h1 className="animate-rise-in mt-4 text-2xl font-bold" style={{ animationDelay: '90ms' }}>
            ログインする
          </h1>
          <p className="animate-rise-in mt-3 text-sm leading-7 text-mute" style={{ animationDelay: '180ms' }}>
            自分のIDとパスワードでログインしてください。初めての方は管理者から受け取った初期パスワードを使います。
          </p>
          <div className="animate-rise-in mt-6" style={{ animationDelay: '270ms' }}>
            <ApiKeyForm />
          </div>
        </div>
      </main>
    </div>
  );
}
