/*
 * Starts the gallery page: reads the theme from the address, applies it, then renders the sections
 * from the sibling modules into `#root`. Gallery keeps the current theme id, which the header
 * select, the theme collection and the footer picker all display. The select and the collection
 * report changes through one handler, which updates that id and starts the animated switch.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { THEMES } from '#shared/shell/themes';
import { Button, Panel, Select } from '../kit';
import {
  applyTheme,
  applyThemeAnimated,
  getTheme,
  Lightbox,
  type Point,
  revealOriginOf,
  SetupBackdrop,
  SyncStatus,
  ThemeCollection,
  ThemePicker,
} from '../shell';
import { Cards, States, Texts } from './contents';
import { Buttons, Choices, Fields, Marks } from './controls';
import { Floating } from './floating';
import '../styles.css';

/*
 * Every control in every state, to look at while working on them: `npx vite`, then /gallery/.
 * `?theme=clay` starts in a theme. The console's build does not contain this page.
 */

const shown = new URLSearchParams(window.location.search).get('theme') ?? 'light';

function Gallery() {
  // The id is taken from `getTheme` instead of the raw parameter, so the select holds the id of
  // the theme that was looked up.
  const [themeId, setThemeId] = useState(getTheme(shown).id);
  // Both steps are needed: the state moves the selection in the controls, and the animated call
  // changes the page's look, starting from `origin`.
  function change(id: string, origin: Point) {
    setThemeId(getTheme(id).id);
    applyThemeAnimated(id, origin);
  }
  return (
    <div className="flex h-full flex-col">
      <header className="theme-chrome flex h-12 shrink-0 items-center gap-3 border-b border-line px-4">
        <strong className="text-base">部品の見本</strong>
        <Select
          aria-label="テーマ"
          className="w-48"
          value={themeId}
          onChange={(event) => change(event.target.value, revealOriginOf(event.target))}
        >
          {THEMES.map((theme) => (
            <option key={theme.id} value={theme.id}>
              {theme.name}
            </option>
          ))}
        </Select>
        <Button size="small">優先実装</Button>
        <Button size="small" tone="accent" icon={<Plus className="size-3.5" />} className="ml-auto">
          起票
        </Button>
      </header>
      <main className="theme-canvas scroll-area min-h-0 flex-1 p-6">
        <h1 className="theme-page-heading mb-6 text-xl">ボードの設定</h1>
        <div className="grid grid-cols-[repeat(auto-fit,minmax(400px,1fr))] items-start gap-4">
          <Buttons />
          <Fields />
          <Choices />
          <Marks />
          <Floating />
          <Cards />
          <States />
          <Texts />
        </div>
        <Panel title="テーマ" className="mt-4">
          <ThemeCollection themeId={themeId} onSelect={change} />
        </Panel>
        <div className="relative mt-4 h-60 overflow-hidden rounded-panel">
          <SetupBackdrop />
        </div>
      </main>
      <footer className="theme-chrome flex h-7 shrink-0 items-center gap-3 border-t border-line px-3">
        <SyncStatus syncStatus="ok" syncError={null} lastSyncAt={new Date().toISOString()} />
        <SyncStatus syncStatus="error" syncError="サーバーに接続できません" lastSyncAt={null} />
        <span className="ml-auto h-full">
          <ThemePicker settings={{ themeId }} />
        </span>
      </footer>
      <Lightbox />
    </div>
  );
}

// Runs before the first render, so the components already mount under the requested theme.
applyTheme(shown);
/**
 * `getElementById` may give null; in that case nothing is rendered and no error is thrown.
 */
const root = document.getElementById('root');
if (root) createRoot(root).render(<Gallery />);
