/*
 * Sets Cloudflare, Google Cloud, GitHub and the fixed AI costs side by side, with bars on one
 * common scale. `servicesOf` turns the snapshot into four uniform entries, and the component finds
 * the largest amount among them and draws a card for each. Nothing is fetched or stored here, so
 * the cards follow the props alone.
 */
import { Boxes, Cloud, Wallet } from 'lucide-react';
import type { ReactNode } from 'react';
import { type CostSnapshot, snapshotGcpDollars } from '#shared/costs/costSnapshot';
import { Card } from '../kit';
import { GithubIcon } from '../shell';
import { formatCostDollars } from './amounts';
import { groupGcpProjects } from './gcpProjects';
import { CostBar, IconTile, SectionCard } from './parts';
import type { ServiceTone } from './serviceLooks';

/**
 * `amount` is the text to read and `dollars` the number behind the bar. They are apart because an
 * unknown cost reads "--" but still needs a number, 0, for its bar.
 */
interface ServiceCost {
  tone: ServiceTone;
  icon: ReactNode;
  label: string;
  amount: string;
  note: string;
  dollars: number;
}

/**
 * A service that is null within a snapshot looks the same as one without any snapshot. The AI
 * entry does not depend on the snapshot, so it has its amount from the start.
 */
function servicesOf(snapshot: CostSnapshot | null, aiFixedDollars: number): ServiceCost[] {
  const { cloudflare, github, gcpProjects } = snapshot ?? { cloudflare: null, github: null, gcpProjects: [] };
  // Without a snapshot this 0 serves the bar only, as the text then shows "--".
  const gcpDollars = snapshot ? snapshotGcpDollars(snapshot) : 0;
  return [
    {
      tone: 'cloudflare',
      icon: <Cloud className="size-4" aria-hidden />,
      label: 'Cloudflare',
      amount: cloudflare ? formatCostDollars(cloudflare.totalDollars) : '--',
      note: cloudflare
        ? `${cloudflare.containerProjects.length}プロジェクト・従量 ${formatCostDollars(cloudflare.usageDollars)}`
        : 'D1の請求スナップショットを待っています',
      dollars: cloudflare?.totalDollars ?? 0,
    },
    {
      tone: 'google',
      icon: <Boxes className="size-4" aria-hidden />,
      label: 'Google Cloud',
      amount: snapshot ? `約${formatCostDollars(gcpDollars)}` : '--',
      note: `${groupGcpProjects(gcpProjects).length}プロダクト・${gcpProjects.length}プロジェクト`,
      dollars: gcpDollars,
    },
    {
      tone: 'github',
      icon: <GithubIcon />,
      label: 'GitHub',
      amount: github ? formatCostDollars(github.totalDollars) : '--',
      note: github
        ? `${github.actionsByRepo.length}リポジトリ・Actions ${formatCostDollars(github.actionsDollars)}`
        : '課金APIの取得を待っています',
      dollars: github?.totalDollars ?? 0,
    },
    {
      tone: 'ai',
      icon: <Wallet className="size-4" aria-hidden />,
      label: 'Claude / Codex',
      amount: `${formatCostDollars(aiFixedDollars)}/月`,
      note: '月額固定費として月末予想へ計上',
      dollars: aiFixedDollars,
    },
  ];
}

export function CostServiceOverview(props: { snapshot: CostSnapshot | null; aiFixedDollars: number }) {
  const services = servicesOf(props.snapshot, props.aiFixedDollars);
  // With 12, 3, 0 and 40 dollars the scale ends at 40. The 1 keeps it above zero when nothing has
  // cost anything, and amounts of a few cents do not fill a bar.
  const most = Math.max(...services.map(({ dollars }) => dollars), 1);
  return (
    <SectionCard
      title="サービス別サマリー"
      description="変動費・固定費を同じ尺度で比較します。詳細は上のサービス名から切り替えられます"
    >
      <div className="grid gap-3 sm:grid-cols-2 xl:grid-cols-4">
        {services.map(({ tone, icon, label, amount, note, dollars }) => (
          <Card key={label} className="flex flex-col gap-2">
            <p className="flex items-center gap-2 text-sm font-semibold">
              <IconTile tone={tone}>{icon}</IconTile>
              {label}
            </p>
            <p className="text-xl font-bold tabular-nums">{amount}</p>
            <CostBar label={label} dollars={dollars} maxDollars={most} tone={tone} />
            <p className="text-xs text-mute tabular-nums">{note}</p>
          </Card>
        ))}
      </div>
    </SectionCard>
  );
}
