/*
 * Shows any kind of case in a resizable drawer, grouped into one card per unit. The caller
 * supplies the functions that name a case's unit and key and the one that draws it, so the drawer
 * knows nothing of the case's shape. The cases are regrouped on each render, and the width comes
 * from a hook and is limited to the window before use.
 */
import { CircleCheck, type LucideIcon, X } from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import { Card, Drawer, IconButton } from '../kit';
import { useResizableWidth, useWindowWidth } from '../shell';

/**
 * Serves both as the limit for resizing and as the cap on the width shown, so the two agree.
 */
const MAX_RATIO = 0.92;

interface UnitCasesDrawerProps<Case> {
  icon: LucideIcon;
  title: string;
  /** The ink of the icon and the counts. */
  tone: string;
  /** Under the title. */
  subtitle: ReactNode;
  /** Between the heading and the list. */
  notes?: ReactNode;
  storageKey: string;
  defaultWidth: number;
  cases: readonly Case[];
  /**
   * The `id` decides the group; the `name` is only its heading.
   */
  unitOf(entry: Case): { id: string; name: string };
  /**
   * Has to be unique within a unit, because the entries of each card are keyed by it.
   */
  keyOf(entry: Case): string;
  emptyText: string;
  onClose(): void;
  /**
   * What it returns is placed directly in a `ul`, so it should be a list item.
   */
  children(entry: Case): ReactNode;
}

/** In the order in which the units first occur. */
function groupByUnit<Case>(cases: readonly Case[], unitOf: UnitCasesDrawerProps<Case>['unitOf']) {
  // A `Map` keeps its keys in the order of first insertion, which gives the order of the cards.
  // Cases of the units A, B, A become A with two cases, then B with one.
  const groups = new Map<string, { name: string; cases: Case[] }>();
  for (const entry of cases) {
    const { id, name } = unitOf(entry);
    // The heading comes from the first case of a unit; a different name in a later case is
    // ignored.
    const group = groups.get(id) ?? { name, cases: [] };
    group.cases.push(entry);
    // Needed for a new group. For a known one it stores the same object again, which doesn't move
    // it in the order.
    groups.set(id, group);
  }
  return [...groups];
}

/** A list of cases beside the page, by unit. */
export function UnitCasesDrawer<Case>(props: UnitCasesDrawerProps<Case>) {
  const { icon: Icon, title, tone, subtitle, notes, storageKey, defaultWidth, cases, unitOf, keyOf } = props;
  const { width, resizing, startResize } = useResizableWidth({
    storageKey,
    defaultWidth,
    minWidth: 380,
    maxRatio: MAX_RATIO,
  });
  // A width chosen in a large window may not fit the present one. 1,400 in a window of 1,000 is
  // shown as 920, while `width` itself stays at 1,400 and applies again once there is room.
  const shownWidth = Math.min(width, useWindowWidth() * MAX_RATIO);
  // Dragging starts from the width on screen. Starting from `width` would make the edge jump
  // whenever the cap is in force.
  return (
    <Drawer
      label={title}
      width={shownWidth}
      resizing={resizing}
      startResize={(press) => startResize(press, shownWidth)}
      onEscape={props.onClose}
    >
      <header className="shrink-0 border-b border-line px-5 py-4">
        <div className="flex items-start gap-2">
          <Icon aria-hidden className={`mt-1 size-4 shrink-0 ${tone}`} />
          <div className="min-w-0 flex-1">
            <h2 className="text-base leading-normal">
              {title} <span className={`font-mono ${tone}`}>{cases.length}件</span>
            </h2>
            <div className="text-xs leading-relaxed text-mute">{subtitle}</div>
          </div>
          <IconButton label="閉じる" onClick={props.onClose} className="-mr-1.5">
            <X className="size-4" />
          </IconButton>
        </div>
        {notes && <div className="mt-2 flex flex-wrap gap-2">{notes}</div>}
      </header>
      <div className="scroll-area flex min-h-0 flex-1 flex-col gap-3 px-5 py-4">
        {cases.length === 0 && (
          <p className="flex items-center justify-center gap-2 py-10 text-sm text-mute">
            <CircleCheck aria-hidden className="size-4 text-success" />
            {props.emptyText}
          </p>
        )}
        {groupByUnit(cases, unitOf).map(([unitId, unit]) => (
          <Card key={unitId} className="shrink-0 p-0!">
            <h3 className="flex items-center gap-2 border-b border-line px-3 py-2 text-sm">
              <span title={unit.name} className="min-w-0 flex-1 truncate">
                {unit.name}
              </span>
              <span className={`text-xs tabular-nums ${tone}`}>{unit.cases.length}件</span>
            </h3>
            <ul className="divide-y divide-line">
              {unit.cases.map((entry) => (
                <Fragment key={keyOf(entry)}>{props.children(entry)}</Fragment>
              ))}
            </ul>
          </Card>
        ))}
      </div>
    </Drawer>
  );
}
