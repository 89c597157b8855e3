/*
 * Lays out the delivery graph on a canvas of fixed size, in the same units as the layout tables.
 * Column headings, the review frame and the edges come first, then the automation's steps, the
 * review perspectives and the project's states on top of them. Places come from the layout
 * constants, tickets for steps from the occupancy map, and states from byName, so a node and its
 * content meet only here, by key or by name. Clicks on chips pass through unchanged as
 * identifiers.
 */
import {
  CirclePause,
  FileText,
  GitBranch,
  GitMerge,
  Layers,
  RefreshCw,
  Repeat,
  Route,
  Search,
  ShieldCheck,
  Video,
} from 'lucide-react';
import { DeliveryGraphEdges } from './DeliveryGraphEdges';
import { OpsChip, PerspectiveNode, StatusNode, SystemNode, TerminalNode } from './DeliveryGraphNodes';
import {
  CANCELED_STATE_NAME,
  COLOR_INTERNAL,
  COLOR_NG,
  COLOR_PLAN,
  COLOR_REVIEW,
  DUPLICATE_STATE_NAME,
  type GraphNodeKey,
  H,
  type Occupancy,
  POS,
  W,
} from './deliveryGraph';
import { PERSPECTIVE_POS, REVIEW_FRAME, SYSTEM_POS, TERMINAL_POS } from './deliveryGraphLayout';
import type { StationSummary } from './stations';
import { toned } from './toned';

/** Who carries out the implementation. */
export type ExecutionBackend = 'cloudflare' | 'github';

export interface DeliveryGraphCanvasProps {
  byName: ReadonlyMap<string, StationSummary>;
  occupancy: Occupancy;
  /**
   * Changes wording only: nodes, places and edges are the same for both backends.
   */
  executionBackend: ExecutionBackend;
  onOpenTicket(identifier: string): void;
}

/**
 * The route and plan entries are spread straight into SystemNode, so their keys have to be its
 * prop names, detail and badge. Both backends need the same shape, because the lookup does not
 * check which one it got.
 */
const TEXTS = {
  cloudflare: {
    build: 'Cloudflare Sandbox',
    route: { detail: '指定・ルール → Ostrel → CLI', badge: 'Ostrel優先' },
    plan: { detail: '複雑な仕様は分割提案', badge: '自動判定' },
  },
  github: {
    build: 'self-hosted VM',
    route: { detail: '種別を判定', badge: 'A/B' },
    plan: { detail: '分割提案・承認ゲート', badge: '設定で有効' },
  },
} as const;

/**
 * Order matters: each entry takes the place with the same index in PERSPECTIVE_POS. The label is
 * also the React key and must stay unique.
 */
const PERSPECTIVES = [
  { label: '規約', icon: FileText },
  { label: '仕様準拠', icon: Search },
  { label: 'セキュリティ・回帰', icon: ShieldCheck },
];

/** The graph at its own size. */
export function DeliveryGraphCanvas({ byName, occupancy, executionBackend, onOpenTicket }: DeliveryGraphCanvasProps) {
  const texts = TEXTS[executionBackend];
  const canceled = byName.get(CANCELED_STATE_NAME);
  const duplicate = byName.get(DUPLICATE_STATE_NAME);
  // One of the two states is enough. A project with only the canceled state gets the terminal box
  // with a single row, and the edges leading there are drawn as well; with neither, box and edges
  // both go.
  const hasTerminal = Boolean(canceled || duplicate);
  // Gives a node its tickets together with the click handler, to be spread into its props. A key
  // without an entry yields an empty list, for which TicketChips draws nothing. Keys do not always
  // match labels: the reproduce node shows the tickets under 'ngTriage', while triage shows none
  // and therefore gets the handler by itself.
  const at = (key: GraphNodeKey) => ({ tickets: occupancy.get(key) ?? [], onOpenTicket });

  // The children are positioned absolutely, so their order decides what covers what: the frame
  // lies under the edges, and the nodes hide the ends of edges that run beneath them. The origin
  // in the top left corner keeps that corner in place when the canvas is scaled.
  return (
    <div style={{ width: W, height: H }} className="delivery-canvas absolute top-0 left-0 origin-top-left">
      <GraphHeader left={30} width={300} index="01" title="INGEST" subtitle="チケット更新" />
      <GraphHeader left={348} width={320} index="02" title="ROUTING" subtitle="work type" />
      <GraphHeader left={680} width={230} index="03" title="BUILD" subtitle={texts.build} />
      <GraphHeader left={930} width={355} index="04" title="QUALITY" subtitle="parallel agents" />
      <GraphHeader left={1305} width={265} index="05" title="OUTCOME" subtitle="state transition" />
      <ReviewFrame />
      <DeliveryGraphEdges terminal={hasTerminal} />

      <SystemNode
        at={SYSTEM_POS.route}
        icon={Route}
        color={COLOR_INTERNAL}
        label="route"
        {...texts.route}
        {...at('route')}
        reason="未対応のまま経路ラベルが付いていない=これから種別を判定"
        narrowChips
      />
      <SystemNode
        at={SYSTEM_POS.plan}
        icon={GitBranch}
        color={COLOR_PLAN}
        label="plan"
        {...texts.plan}
        dashed
        {...at('plan')}
        reason="経路が「新機能」のチケット"
      />
      <SystemNode
        at={SYSTEM_POS.diffSafety}
        compact
        icon={ShieldCheck}
        color={COLOR_INTERNAL}
        label="diff safety"
        detail="軽微変更"
        dashed
        {...at('diffSafety')}
        reason="経路が「軽微」のチケット"
        narrowChips
      />
      <SystemNode
        at={SYSTEM_POS.investigate}
        icon={Search}
        color={COLOR_INTERNAL}
        label="investigate"
        detail="調査モード・報告"
        {...at('investigate')}
        reason="経路が「調査」のチケット"
      />
      <SystemNode
        at={SYSTEM_POS.reproduce}
        icon={Repeat}
        color={COLOR_NG}
        label="reproduce"
        detail="再現チェック・テスターで再実行"
        badge="結合テストNG"
        {...at('ngTriage')}
        reason="未対応の結合テストNGチケット(着手すると再現チェック→判定)"
        narrowChips
      />
      <SystemNode
        at={SYSTEM_POS.triage}
        icon={Video}
        color={COLOR_NG}
        label="triage"
        detail="動画・トレースで判定"
        badge="実装/仕様書/再テスト/不明"
        onOpenTicket={onOpenTicket}
      />
      <SystemNode
        at={SYSTEM_POS.aggregate}
        compact
        icon={GitMerge}
        color={COLOR_REVIEW}
        label="aggregate"
        detail="所見を集約"
        {...at('aggregate')}
        reason="レビュー中のチケット"
        narrowChips
      />
      {PERSPECTIVES.map((perspective, index) => {
        // A perspective for which the layout has no place is left out instead of failing: a fourth
        // entry with only three places would get undefined here. Those drawn share one list, as a
        // ticket under review stands at each of them.
        const place = PERSPECTIVE_POS[index];
        return place && <PerspectiveNode key={perspective.label} at={place} {...perspective} {...at('review')} />;
      })}
      {Object.entries(POS).map(([name, place]) => (
        <StatusNode key={name} name={name} at={place} station={byName.get(name)} onOpenTicket={onOpenTicket} />
      ))}
      {hasTerminal && <TerminalNode at={TERMINAL_POS} canceled={canceled} duplicate={duplicate} />}
      <div className="absolute top-[494px] left-12 flex gap-2">
        <OpsChip icon={RefreshCw} label="reconcile" detail="欠落・停止を回収" />
        <OpsChip icon={CirclePause} label="pause" detail="停止要求を保持" />
      </div>
    </div>
  );
}

/**
 * left and width are canvas units set by hand at each use. The first heading covers 30 to 330 and
 * the second starts at 348, so widening one means checking where the next begins.
 */
interface GraphHeaderProps {
  left: number;
  width: number;
  index: string;
  title: string;
  subtitle: string;
}

const GraphHeader = ({ left, width, index, title, subtitle }: GraphHeaderProps) => (
  <div style={{ left, width }} className="absolute top-3 flex items-baseline gap-2 border-b border-line pb-1.5">
    <span className="font-mono text-[12px] font-bold text-accent">{index}</span>
    <span className="text-[14px] font-bold tracking-[0.12em]">{title}</span>
    <span className="ml-auto text-[12px] text-mute">{subtitle}</span>
  </div>
);

/** Holds what happens at the same time. */
const ReviewFrame = () => (
  <div
    style={{ ...REVIEW_FRAME, ...toned(COLOR_REVIEW) }}
    className="absolute rounded-3xl border-[1.5px] border-dashed border-(--tone)/50 bg-(--tone)/5"
  >
    <p className="flex items-center gap-1.5 px-4 py-2.5 text-[12px] font-bold tracking-wide text-(--tone-ink)">
      <Layers aria-hidden className="size-4" />
      PARALLEL REVIEW · 1〜3視点
    </p>
  </div>
);
