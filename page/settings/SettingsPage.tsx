/*
 * Lays out the settings page: a side column with a summary and a menu, and next to it one panel
 * for each entry of SETTINGS_SECTIONS. Menu and panels come from the same list, so an entry's id
 * is both the jump target and the id of its panel. The section bodies share one form object, and
 * an error that a body sets comes out as the notice at the top.
 */
import { Settings } from 'lucide-react';
import { normalizedProjectName } from '#shared/core/registry';
import type { AppSettings } from '#shared/core/settings';
import { THEMES } from '#shared/shell/themes';
import { Page, PageHeading } from '../kit';
import { PageError } from './PageError';
import { Section } from './Section';
import { SETTINGS_SECTIONS } from './sections';
import { useSettingsForm } from './settingsForm';

/** Everything that people set for themselves on this computer, on one page. */
export function SettingsPage({ settings }: { settings: AppSettings }) {
  // The error text is split off and the rest goes to the bodies, which can set the error but don't
  // get its text through these props.
  const { pageError, ...form } = useSettingsForm(settings);
  return (
    <Page className="@container-size">
      <PageHeading eyebrow="WORKSPACE SETTINGS" icon={<Settings />} title="設定">
        表示、通知、チーム共有をまとめて管理します
      </PageHeading>
      {pageError && (
        <PageError tone="danger" onClose={() => form.setPageError(null)}>
          {pageError}
        </PageError>
      )}
      <div className="flex items-start gap-4">
        <SideColumn settings={settings} />
        <div className="flex min-w-0 flex-1 flex-col gap-4">
          {SETTINGS_SECTIONS.map(({ id, icon, title, about, Body }) => (
            <Section key={id} id={id} icon={icon} title={title} about={about}>
              <Body {...form} />
            </Section>
          ))}
        </div>
      </div>
    </Page>
  );
}

/**
 * The column stays in view while the sections scroll. Its height limit is measured against the
 * container that Page sets up: in one 800px high it is 768px, which leaves 16px above and below,
 * and a longer menu scrolls inside. Menu numbers start at "01" for index 0.
 */
function SideColumn({ settings }: { settings: AppSettings }) {
  // An ID that isn't in THEMES gives undefined, and the tile then shows the raw ID.
  const theme = THEMES.find(({ id }) => id === settings.themeId);
  return (
    <aside className="theme-panel sticky top-4 max-h-[calc(100cqh-32px)] w-52 shrink-0 overflow-y-auto p-3 scrollbar-thin min-[1200px]:w-60 min-[1200px]:p-4">
      <p className="text-xs text-mute">現在のワークスペース</p>
      <p className="mt-0.5 text-base font-bold wrap-anywhere">{normalizedProjectName(settings.teamName)}</p>
      <dl className="mt-3 grid grid-cols-[1fr_auto] gap-2">
        <Tile label="テーマ" value={theme?.name ?? settings.themeId} />
        <Tile label="通知" value={settings.notifications.enabled ? '有効' : '無効'} />
      </dl>
      <nav aria-label="設定メニュー" className="mt-3 flex flex-col gap-0.5">
        {SETTINGS_SECTIONS.map(({ id, label, description }, index) => (
          <button
            key={id}
            type="button"
            onClick={() => jumpTo(id)}
            className="flex cursor-pointer items-baseline gap-2.5 rounded-md px-2 py-1 text-left -outline-offset-2 hover:bg-hover"
          >
            <span className="font-mono text-xs text-mute">{String(index + 1).padStart(2, '0')}</span>
            <span className="min-w-0">
              <span className="block text-sm font-semibold">{label}</span>
              <span className="block text-xs text-mute [@container(max-height:600px)]:hidden">{description}</span>
            </span>
          </button>
        ))}
      </nav>
    </aside>
  );
}

/** The keyboard goes on in the section too. */
function jumpTo(id: string) {
  // If no element has this ID, both calls below are skipped.
  const section = document.getElementById(id);
  section?.scrollIntoView();
  // The panel's tabIndex of -1 lets code focus it without making it a tab stop. preventScroll
  // keeps the focus call from moving the page again after the jump.
  section?.focus({ preventScroll: true });
}

/**
 * min-w-0 lets the tile shrink below the width of its text, so a long theme name is cut with an
 * ellipsis.
 */
const Tile = ({ label, value }: { label: string; value: string }) => (
  <div className="min-w-0 rounded-lg bg-hover px-2.5 py-2">
    <dt className="text-xs text-mute">{label}</dt>
    <dd className="truncate text-sm font-semibold">{value}</dd>
  </div>
);
