/*
 * Shows how one team is set up, measures that against the standard and lets people create what is
 * lacking. The config from useTeamConfig goes through evaluateTeam, and the resulting diff feeds
 * the tiles, the states and labels sections and the text of the confirmation. Creating standard
 * entries takes two steps: a button stores a scope in `asked`, and confirming the dialog hands
 * that scope to align. Adding a single entry skips the dialog and goes straight from its section
 * to addState or addLabel.
 */
import {
  Columns3,
  GitPullRequestArrow,
  type LucideIcon,
  RefreshCw,
  Rocket,
  ShieldCheck,
  Sparkles,
  Tags,
  Users,
} from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import { STANDARD_LABELS, STANDARD_STATES } from '#shared/accounts/standardWorkflow';
import type { TeamConfig } from '#shared/accounts/teamConfig';
import type { AppSettings } from '#shared/core/settings';
import { Badge, Button, Card, ConfirmDialog, IconButton, Loading, Notice, Page, PageHeading } from '../kit';
import { avatarColor, relativeTime, teamInitial, useNow } from '../shell';
import { PageError } from './PageError';
import { Section } from './Section';
import { TeamOverviewSection } from './TeamOverviewSection';
import { TeamProfileSection } from './TeamProfileSection';
import { TeamLabelsSection, TeamStatesSection } from './TeamStandard';
import { useTeamActions } from './teamActions';
import { type AlignScope, alignMessage, evaluateTeam, missingIn } from './teamAlignment';
import { useTeamConfig } from './teamConfig';
import { useTeamProfile } from './teamProfile';

/** How the chosen project is set up, and how far that is from what the automation expects. Each project has its own. */
export function TeamSettingsPage({ settings }: { settings: AppSettings }) {
  const { teamName } = settings;
  // Kept whole as well as taken apart below, because useTeamActions works on the same team result
  // that the page displays.
  const team = useTeamConfig(teamName);
  // These can overlap. An error is shown above whatever config is still held, so the sections stay
  // on screen with it; the loading note appears just while there is neither a config nor an error.
  const { config, loading, error, reload } = team;
  // One call serves both the production badge in the heading and TeamProfileSection, so the two
  // read the same profile.
  const shared = useTeamProfile(teamName);
  const { busy, actionError, forgetError, align, addState, addLabel, saveTeam } = useTeamActions(team);
  // Null means that no dialog is open. The heading asks for 'all', and the two sections for
  // 'states' or 'labels'.
  const [asked, setAsked] = useState<AlignScope | null>(null);
  // Null until there is a config, which is why the sections and the dialog test for it. The memo
  // goes by the identity of the config object, so a config changed in place would keep its old
  // diff. While nothing is missing, or nothing is known yet, the heading's button is disabled
  // unless an action is running.
  const evaluation = useMemo(() => config && evaluateTeam(config), [config]);

  return (
    <Page>
      <Heading teamName={teamName} config={config} inProduction={shared.profile?.inProduction ?? false}>
        <IconButton label="再読込" size="medium" disabled={loading || busy} onClick={reload}>
          <RefreshCw className={loading ? 'size-4 animate-spin' : 'size-4'} />
        </IconButton>
        <Button
          tone="accent"
          busy={busy}
          disabled={!evaluation?.missingCount && !busy}
          onClick={() => setAsked('all')}
          icon={<Sparkles className="size-3.5" aria-hidden />}
        >
          標準に揃える{Boolean(evaluation?.missingCount) && `(${evaluation?.missingCount}件)`}
        </Button>
      </Heading>

      {error !== null && (
        <Notice
          tone="danger"
          action={
            <Button size="small" onClick={reload} className="-my-0.5">
              再試行
            </Button>
          }
        >
          {error}
        </Notice>
      )}
      {actionError !== null && (
        <PageError tone="warning" onClose={forgetError}>
          {actionError}
        </PageError>
      )}
      {!config && error === null && <Loading label="チーム構成を読み込み中…" />}
      {config && evaluation && (
        <>
          <Tiles
            config={config}
            missingStates={evaluation.states.missing.length}
            missingLabels={evaluation.labels.missing.length}
          />
          <TeamProfileSection config={config} onSaveTeam={saveTeam} shared={shared} />
          <TeamOverviewSection config={config} settings={settings} />
          <TeamStatesSection
            diff={evaluation.states}
            busy={busy}
            onCreateMissing={() => setAsked('states')}
            onAdd={addState}
          />
          <TeamLabelsSection
            diff={evaluation.labels}
            busy={busy}
            onCreateMissing={() => setAsked('labels')}
            onAdd={addLabel}
          />
          <TeamAutomationSection />
        </>
      )}
      {asked && evaluation && (
        <ConfirmDialog
          title="標準構成に揃えますか?"
          message={alignMessage(missingIn(evaluation, asked))}
          confirmLabel="作成する"
          onConfirm={() => {
            // Closes the dialog before the work starts. The call below still gets the scope, since
            // `asked` in this closure keeps the value from its own render.
            setAsked(null);
            // Not awaited: the page follows the work through `busy` and `actionError` instead.
            align(asked);
          }}
          onCancel={() => setAsked(null)}
        />
      )}
    </Page>
  );
}

interface HeadingProps {
  teamName: string;
  /**
   * Null before the config arrives; the key and the time of fetching are then left out.
   */
  config: TeamConfig | null;
  /**
   * The page passes false as long as there is no profile, so the badge appears only once
   * production use is known.
   */
  inProduction: boolean;
  /** What can be done with the whole team. */
  children: ReactNode;
}

/**
 * The avatar is drawn from teamName and not from the title, so its colour and initial do not
 * change when the config arrives with another name.
 */
function Heading({ teamName, config, inProduction, children }: HeadingProps) {
  // The moment against which relativeTime measures the config's fetchedAt.
  const now = useNow();
  // A config name that merely repeats the id is no use as a title, so teamName stands in for it,
  // as it does while there is no config.
  const name = config && config.name !== config.id ? config.name : teamName;
  return (
    <PageHeading
      eyebrow="Team Settings"
      icon={
        <span
          style={{ background: avatarColor(teamName) }}
          className="flex size-7 items-center justify-center rounded-md font-sans text-xs text-white"
        >
          {teamInitial(teamName)}
        </span>
      }
      title={name}
      marks={
        <>
          {config && (
            <span className="rounded-md border border-line px-1.5 py-0.5 font-mono text-xs text-mute">
              {config.key}
            </span>
          )}
          {inProduction && (
            <Badge tone="danger" icon={<Rocket className="size-3" aria-hidden />}>
              本番運用中
            </Badge>
          )}
        </>
      }
      actions={children}
    >
      チームの構成を、実行基盤とアプリが前提にする標準へ揃えます。 プロジェクトの切替はトップバーから
      {config && ` ・ ${relativeTime(config.fetchedAt, now)}に取得`}
    </PageHeading>
  );
}

interface TilesProps {
  config: TeamConfig;
  /**
   * Counts standard entries that the team lacks. Tiles subtracts it from the size of the standard,
   * so a count of anything else would give a wrong fraction.
   */
  missingStates: number;
  missingLabels: number;
}

function Tiles({ config, missingStates, missingLabels }: TilesProps) {
  // Works out value, note and tone together so that they cannot disagree. With a standard of 10
  // and 3 missing, the tile reads 7/10 with a warning; with 0 missing it reads 10/10 in the
  // success tone. Entries beyond the standard do not count here.
  const standardTile = (kind: string, standard: number, missing: number) => ({
    value: `${standard - missing}/${standard}`,
    note: missing === 0 ? `標準${kind}がすべてあります` : `${missing}件の${kind}が不足`,
    tone: missing === 0 ? ('success' as const) : ('warning' as const),
  });
  // The third tile has no standard to meet: it counts active members only and keeps one tone.
  return (
    <div className="grid grid-cols-3 gap-3">
      <StatTile
        caption="States"
        icon={Columns3}
        {...standardTile('ステータス', STANDARD_STATES.length, missingStates)}
      />
      <StatTile caption="Labels" icon={Tags} {...standardTile('ラベル', STANDARD_LABELS.length, missingLabels)} />
      <StatTile
        caption="Members"
        icon={Users}
        value={String(config.members.filter(({ active }) => active).length)}
        note={`チケット${config.issueCount.toLocaleString('ja-JP')}件`}
        tone="accent"
      />
    </div>
  );
}

/**
 * The class names are written out whole because Tailwind finds classes by scanning the source
 * text; names pieced together from a tone would get no styles.
 */
const tileLooks = {
  success: 'bg-success/12 text-success',
  warning: 'bg-warning/12 text-warning',
  accent: 'bg-accent/12 text-accent',
};

interface StatTileProps {
  caption: string;
  icon: LucideIcon;
  value: string;
  note: string;
  /**
   * Tied to the keys of tileLooks, so a new tone needs its classes there first.
   */
  tone: keyof typeof tileLooks;
}

/**
 * The icon is renamed to a capital letter because JSX takes a lower-case tag for a plain HTML
 * element.
 */
const StatTile = ({ caption, icon: Icon, value, note, tone }: StatTileProps) => (
  <Card>
    <div className="flex items-center justify-between">
      <span className={`flex size-8 items-center justify-center rounded-lg ${tileLooks[tone]}`}>
        <Icon className="size-4" aria-hidden />
      </span>
      <span className="font-mono text-[10px] tracking-wider text-mute uppercase">{caption}</span>
    </div>
    <p className="mt-2 text-xl font-bold tabular-nums">{value}</p>
    <p className="text-xs text-mute">{note}</p>
  </Card>
);

/**
 * Takes no props: badge and text are fixed and do not depend on the config that the page has
 * loaded.
 */
const TeamAutomationSection = (): ReactNode => (
  <Section
    id="automation"
    icon={GitPullRequestArrow}
    title="Git自動化"
    about="PRのイベントで状態を動かす設定"
    aside={<Badge>使っていません</Badge>}
  >
    <p className="flex items-start gap-2 text-sm">
      <ShieldCheck className="mt-0.5 size-4 shrink-0 text-success" aria-hidden />
      tavin-dev-ops
      にはPRのイベントで状態を動かす設定がありません。状態を動かすのは実行基盤と、画面からの手動の変更だけなので、二重に動くことはありません
    </p>
  </Section>
);
