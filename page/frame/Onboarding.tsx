/*
 * Holds the answers of three steps in one component and swaps the step shown in the middle,
 * between the progress bar and the buttons. Name and theme stay in local state until the theme
 * step is left forwards, when they are written as a draft with `onboardingCompleted: false`;
 * changes on the voice step are written at once in the same way. The last button checks the whole
 * record, renames the profile, picks a project and only then writes `onboardingCompleted: true`.
 * One `saving` flag and one `error` text serve all these saves and feed the button row.
 */
import clsx from 'clsx';
import { ArrowLeft, ArrowRight } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import { storedProjectName } from '#shared/core/registry';
import { type AppSettings, appSettingsSchema, SETTINGS_VERSION } from '#shared/core/settings';
import { firstProblem } from '#shared/lib/schema';
import type { ThemeId } from '#shared/shell/themes';
import { Button, Notice } from '../kit';
import {
  applyThemeAnimated,
  DEFAULT_THEME_ID,
  managementErrorText,
  SetupBackdrop,
  ThemeCollection,
  useConnectionStore,
  useProfileStore,
  useSettingsStore,
} from '../shell';
import { TicketStatusSpeechSettings } from '../voice';
import { NameStep } from './NameStep';
import { type StepId, Stepper } from './Stepper';

/** Stepper, step and buttons keep the same edges, whether the step scrolls or not. */
const column = 'scroll-area px-4 [scrollbar-gutter:stable_both-edges]';

/**
 * Used twice in `finish`: as the error thrown when the rename reports no success, and as the
 * second argument to `managementErrorText` for whatever else was caught.
 */
const SAVE_FAILED = '設定の保存に失敗しました。もう一度お試しください';

/** The first-run wizard: the name, the look and the voice, each kept as soon as it is decided. */
export function Onboarding() {
  // May still be null here, hence the `?.` and the defaults wherever it is read below.
  const settings = useSettingsStore((store) => store.settings);
  const [step, setStep] = useState<StepId>('name');
  const [name, setName] = useSuggestedName();
  // The saved theme is read for the first render only. Later changes of the settings do not move
  // this choice; a click in the collection does.
  const [themeId, setThemeId] = useState<ThemeId>(settings?.themeId ?? DEFAULT_THEME_ID);
  const [error, setError] = useState<string | null>(null);
  const [saving, setSaving] = useState(false);

  // Rebuilt on each render, so both the draft and the final save take the current name and theme.
  // The name is trimmed here once: " Aki " is checked, sent to the profile and stored as "Aki".
  const chosen = { version: SETTINGS_VERSION, userName: name.trim(), themeId } as const;

  // Turns a failed save into a message and `false` instead of throwing, so that callers can simply
  // decide whether to go on. The voice controls ignore the result, because the message is already
  // on show.
  async function saveVoiceDraft(fields: Partial<AppSettings>): Promise<boolean> {
    setSaving(true);
    setError(null);
    try {
      // `fields` is spread last and therefore wins over the values before it. The name and theme
      // go along with each voice change, so a draft is complete with regard to the earlier steps.
      await useSettingsStore.getState().change({ ...chosen, onboardingCompleted: false, ...fields });
      return true;
    } catch {
      setError('音声設定を保存できませんでした。もう一度お試しください');
      return false;
    } finally {
      setSaving(false);
    }
  }

  // The step changes only after the draft is stored. On failure the user stays on the theme step,
  // where the button row shows the error, and a click during a running save does nothing.
  async function openVoice() {
    if (!saving && (await saveVoiceDraft({}))) setStep('voice');
  }

  async function finish() {
    // Later spreads win: the stored settings come first, then the choices made here, then the
    // completed flag. Spreading null settings adds nothing, so the schema decides whether the rest
    // is enough.
    const record = appSettingsSchema.safeParse({ ...settings, ...chosen, onboardingCompleted: true });
    if (!record.success) {
      setError(firstProblem(record.error, '入力内容を確認してください'));
      return;
    }
    // Read from the store at the moment of the click, since this component does not subscribe to
    // the value.
    if (saving || useConnectionStore.getState().keySaved !== true) return;
    setSaving(true);
    setError(null);
    try {
      // The order matters: `onboardingCompleted: true` is written last, so a failed rename or
      // project lookup leaves the wizard open for another try. A repeated try runs the rename
      // again as well.
      if (!(await useProfileStore.getState().rename(chosen.userName))) throw new Error(SAVE_FAILED);
      // Takes the name from the parsed record rather than from `settings`, which can be null.
      const teamName = await chooseProject(record.data.teamName);
      await useSettingsStore.getState().change({ ...chosen, teamName, onboardingCompleted: true });
    } catch (failure) {
      setError(managementErrorText(failure, SAVE_FAILED));
      // Released on the failure path only. After a successful save the buttons stay blocked, so
      // the finished wizard cannot be submitted a second time.
      setSaving(false);
    }
  }

  return (
    <div className="relative flex h-full flex-col overflow-hidden text-ink">
      <SetupBackdrop />
      {/* The room below is for the sheet's shadow. */}
      <div className={clsx(column, 'relative -mb-12 shrink-0 pt-4 pb-14')}>
        <Stepper current={step} />
      </div>
      <div className={clsx(column, 'relative flex min-h-0 flex-1 flex-col')}>
        <div key={step} ref={takeFocus} tabIndex={-1} className="m-auto w-full py-3 outline-none">
          {step === 'name' && <NameStep name={name} onChange={setName} onNext={() => setStep('theme')} />}
          {step === 'theme' && (
            <SetupStep
              caption="CHOOSE THEME"
              title="テーマを選ぶ"
              hint="クリックで即プレビュー / あとから設定で変更できます"
            >
              <ThemeCollection
                themeId={themeId}
                onSelect={(id, origin) => {
                  // The state marks the chosen card and is what gets saved later; the call after
                  // it changes the look right away, without storing anything through this
                  // component.
                  setThemeId(id);
                  applyThemeAnimated(id, origin);
                }}
              />
            </SetupStep>
          )}
          {step === 'voice' && (
            <SetupStep caption="VOICE SETTINGS" title="音声を設定する">
              <p className="mb-3 text-sm text-mute">
                自分の担当チケットの動きを声でお知らせします。あとから「設定 → 音声報告」で変更できます。
              </p>
              <TicketStatusSpeechSettings
                enabled={settings?.ticketStatusSpeech ?? true}
                rate={settings?.speechRate ?? 1}
                onChange={async (ticketStatusSpeech) => void (await saveVoiceDraft({ ticketStatusSpeech }))}
                onRateChange={async (speechRate) => void (await saveVoiceDraft({ speechRate }))}
              />
            </SetupStep>
          )}
        </div>
      </div>
      {step === 'theme' && (
        <StepButtons error={error} saving={saving} label="次へ" onBack={() => setStep('name')} onNext={openVoice} />
      )}
      {step === 'voice' && (
        <StepButtons error={error} saving={saving} label="はじめる" onBack={() => setStep('theme')} onNext={finish} />
      )}
    </div>
  );
}

/** The keyboard goes on in the step that has just opened. */
function takeFocus(step: HTMLElement | null): void {
  // Runs once for each step, because the wrapper is keyed by the step and this function keeps the
  // same identity between renders; an inline arrow would be called on every render. It gets null
  // when the old step goes away. Focus already inside the step, such as in a text field, is left
  // alone.
  if (step && !step.contains(document.activeElement)) step.focus({ preventScroll: true });
}

/** The server's name for the user, until they type one of their own. */
function useSuggestedName(): [string, (name: string) => void] {
  const viewerName = useConnectionStore((store) => store.viewerName);
  const savedName = useSettingsStore((store) => store.settings?.userName);
  const profileName = useProfileStore((store) => store.profile?.displayName);
  // Null means nothing typed yet, which differs from an empty string. A user who clears the field
  // keeps it empty, because `??` passes over null and undefined but not over ''.
  const [typed, setTyped] = useState<string | null>(null);
  useEffect(() => {
    // Loads the profile once on mount; its display name then replaces the weaker suggestions,
    // unless the user has typed in the meantime.
    useProfileStore.getState().load();
  }, []);
  return [typed ?? profileName ?? viewerName ?? savedName ?? '', setTyped];
}

/** The project of an earlier choice where the user may still see it, otherwise the first one listed. */
async function chooseProject(earlier: string): Promise<string> {
  // A refused reply and an empty list both throw, and `finish` turns either into the message in
  // the button row.
  const reply = await quillmark.listTeams();
  if (!reply.ok) throw new Error(reply.error);
  // The earlier choice may be a name or an id, so both are compared. With projects A and B, an
  // earlier "B" gives B, while an earlier "C" gives A, the first in the list.
  const project = reply.teams.find((team) => team.name === earlier || team.id === earlier) ?? reply.teams[0];
  if (!project) throw new Error('参加できるプロジェクトがありません。管理者に参加設定を依頼してください');
  return storedProjectName(project);
}

interface SetupStepProps {
  caption: string;
  title: string;
  hint?: string;
  children: ReactNode;
}

function SetupStep({ caption, title, hint, children }: SetupStepProps) {
  return (
    <section className="setup-sheet mx-auto max-w-5xl px-6 py-4">
      <div className="mb-4 flex animate-rise-in flex-wrap items-end justify-between gap-3">
        <div>
          <p className="text-xs font-semibold tracking-widest text-accent">{caption}</p>
          <h1 className="mt-1 text-2xl font-bold">{title}</h1>
        </div>
        {hint && <p className="text-xs text-mute">{hint}</p>}
      </div>
      <div className="animate-rise-in" style={{ animationDelay: '90ms' }}>
        {children}
      </div>
    </section>
  );
}

interface StepButtonsProps {
  error: string | null;
  saving: boolean;
  /** What the way forward is called here. */
  label: string;
  onBack(): void;
  onNext(): void;
}

/** Always in sight, however long the step is. */
function StepButtons({ error, saving, label, onBack, onNext }: StepButtonsProps) {
  return (
    <div className={clsx(column, 'relative shrink-0 pt-2 pb-4')}>
      <div className="mx-auto flex max-w-5xl items-center justify-between gap-4 px-6">
        <Button disabled={saving} onClick={onBack} icon={<ArrowLeft className="size-4" aria-hidden />}>
          戻る
        </Button>
        {error && <Notice tone="danger">{error}</Notice>}
        <Button tone="accent" busy={saving} onClick={onNext}>
          {saving ? '保存中…' : label}
          <ArrowRight className="size-4" aria-hidden />
        </Button>
      </div>
    </div>
  );
}
