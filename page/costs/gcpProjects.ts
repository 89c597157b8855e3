import type { GcpProjectCost } from '#shared/costs/gcpCosts';

/** Google Cloud projects are named after the product and its environment, such as "pelorin-dev". */

const gcpProductOf = (projectId: string): string => (projectId.split('-')[0] || projectId).toUpperCase();

const ENVIRONMENTS = [
  { names: ['dev'], label: '開発' },
  { names: ['test'], label: 'テスト' },
  { names: ['staging'], label: 'ステージング' },
  { names: ['pro', 'prod', 'production'], label: '本番' },
];

export function gcpEnvLabel(projectId: string): string | null {
  const parts = projectId.split('-');
  return ENVIRONMENTS.find(({ names }) => names.some((name) => parts.includes(name)))?.label ?? null;
}

interface GcpProduct {
  product: string;
  projects: GcpProjectCost[];
  totalDollars: number;
}

/** The projects of each product, in the order of the list. */
export function groupGcpProjects(projects: readonly GcpProjectCost[]): GcpProduct[] {
  const groups = new Map<string, GcpProduct>();
  for (const project of projects) {
    const product = gcpProductOf(project.projectId);
    const group = groups.get(product) ?? { product, projects: [], totalDollars: 0 };
    groups.set(product, {
      product,
      projects: [...group.projects, project],
      totalDollars: group.totalDollars + (project.estimatedDollars ?? 0),
    });
  }
  return [...groups.values()];
}
