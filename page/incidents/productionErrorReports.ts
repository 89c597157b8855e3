import { quillmark } from '#bridge/page';
import { storedProjectName } from '#shared/core/registry';
import { createPasses } from '#shared/lib/async';
import { useProfileStore, useSettingsStore } from '../shell';
import { createReportSpeech } from '../voice';
import { createProductionErrorSpeechTracker } from './productionErrorTracker';

const PRODUCTION_ERROR_POLL_MS = 300_000;
/** A request that hangs must not silence all later ones. */
const DEADLINE_MS = 35_000;

const tracker = createProductionErrorSpeechTracker();
const speech = createReportSpeech();
const passes = createPasses();

/** The member who wants to hear of errors, if anybody does. */
function listener(): string | null {
  const isWanted = useSettingsStore.getState().settings?.productionErrorSpeech;
  return (isWanted && useProfileStore.getState().profile?.memberId) || null;
}

/** Null for what fails or takes too long: the next pass tries again. */
function answerInTime<Reply>(call: Promise<Reply>): Promise<Reply | null> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, DEADLINE_MS, null);
    call.then(resolve, () => resolve(null)).finally(() => clearTimeout(timer));
  });
}

/** Looks at every project in turn, and tells what is new. */
async function refreshProductionErrorReports(): Promise<void> {
  if (listener() === null) return;
  await passes.run(async (isCurrent) => {
    const list = await answerInTime(quillmark.listTeams());
    if (!isCurrent() || !list?.ok) return;
    const projects = new Map(list.teams.map((team) => [team.name, storedProjectName(team)]));
    tracker.retain([...projects.keys()]);
    for (const [name, teamName] of projects) {
      const reply = await answerInTime(quillmark.getCloudRunErrors({ teamName, environment: 'production', hours: 1 }));
      if (!isCurrent()) return;
      if (reply?.ok) speech.push(tracker.observe(name, reply.view));
    }
  });
}

/** Nothing that was found out for one listener is told to the next. */
function resetReports(): void {
  passes.abandon();
  tracker.reset();
  speech.clear();
}

let timer: ReturnType<typeof setInterval> | undefined;
let subscriptions: (() => void)[] = [];

function followListener() {
  let before = listener();
  return () => {
    if (listener() === before) return;
    before = listener();
    resetReports();
    refreshProductionErrorReports();
  };
}

/** Says aloud when the production environment of any project has new errors. */
export const productionErrorReports = {
  start(): void {
    if (timer !== undefined) return;
    timer = setInterval(refreshProductionErrorReports, PRODUCTION_ERROR_POLL_MS);
    const follow = followListener();
    subscriptions = [useProfileStore.subscribe(follow), useSettingsStore.subscribe(follow)];
    refreshProductionErrorReports();
  },
  stop(): void {
    clearInterval(timer);
    timer = undefined;
    for (const unsubscribe of subscriptions) unsubscribe();
    resetReports();
  },
};
