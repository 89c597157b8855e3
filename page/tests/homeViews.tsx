import { Gauge, LibraryBig, type LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';
import type { BoardIssue } from '#shared/board/board';
import type { AppSettings } from '#shared/core/settings';
import type { TestManifest, TestUnit } from '#shared/tests/records';
import { ProgressView } from './ProgressView';
import { SummaryView } from './SummaryView';
import { TabRow } from './TabRow';

/** What the test page gives the view that it shows while no run is chosen. */
export interface HomeViewProps {
  manifest: TestManifest;
  settings: AppSettings;
  /** Units that this window is testing. */
  activeUnitIds: ReadonlySet<string>;
  onSelectRun(requestId: string): void;
  onOpenSpec(unit: TestUnit): void;
  /** Null while the board has not come yet. */
  onOpenIssue: ((issue: BoardIssue) => void) | null;
}

interface HomeView {
  id: string;
  label: string;
  icon: LucideIcon;
  View: ComponentType<HomeViewProps>;
}

/** In the order of their tabs. */
const HOME_VIEWS = [
  { id: 'catalog', label: 'カタログ', icon: LibraryBig, View: SummaryView },
  { id: 'progress', label: '進捗', icon: Gauge, View: ProgressView },
] as const satisfies readonly HomeView[];

export type HomeViewId = (typeof HOME_VIEWS)[number]['id'];
/** Shown whenever people come to the page. */
export const START_VIEW: HomeViewId = 'progress';

export function ShownView({ id, ...props }: HomeViewProps & { id: HomeViewId }) {
  const View: ComponentType<HomeViewProps> | undefined = HOME_VIEWS.find((view) => view.id === id)?.View;
  return View && <View {...props} />;
}

interface TestCenterTabsProps {
  /** Null while a run is shown. */
  value: HomeViewId | null;
  onChange(value: HomeViewId): void;
}

export const TestCenterTabs = ({ value, onChange }: TestCenterTabsProps) => (
  <TabRow
    label="テストセンターの表示"
    value={value}
    onChange={onChange}
    tabs={HOME_VIEWS.map(({ id, label, icon }) => ({ value: id, label, icon }))}
  />
);
