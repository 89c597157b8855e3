/*
 * Fetches a unit's spec as Markdown and shows it in a dialog that can be resized. The hook turns
 * the path and the team into one reading, which is null while loading and then either text or an
 * error, and the dialog draws one of the three. The unit's own description stands above it and
 * doesn't wait for the fetch.
 */
import { FileText } from 'lucide-react';
import { useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import { createLatest } from '#shared/lib/async';
import type { TestUnit } from '#shared/tests/records';
import { Loading } from '../kit';
import { Markdown, orRefusal } from '../shell';
import { ResizableDialog } from './ResizableDialog';

const SIZE_STORAGE_KEY = 'test-spec-viewer-size';
const MIN_WIDTH = 480;
const MIN_HEIGHT = 360;

/**
 * A function, so the window is measured when a size is needed and not when the module loads. A
 * window of 1280 by 800 gives 768 by 680; one 800 wide gives a width of 720.
 */
const defaultSize = () => ({
  width: Math.round(Math.min(768, window.innerWidth * 0.9)),
  height: Math.round(window.innerHeight * 0.85),
});

type Reading = { markdown: string } | { error: string };

/** The spec from the project's repository; null while it is on its way. */
function useSpec(path: string | null, teamName: string): Reading | null {
  const [reading, setReading] = useState<Reading | null>(null);
  useEffect(() => {
    // A missing path is reported as an error without any request. Leaving the reading at null
    // would show the loading sign for ever.
    if (path === null) {
      setReading({ error: 'このテストには仕様書が登録されていません' });
      return;
    }
    // Takes the previous spec away at once, so its text doesn't stand under the new unit's title
    // during the fetch.
    setReading(null);
    const latest = createLatest();
    const isLatest = latest.begin();
    // The reply already has the shape of a reading, text or error, so it is stored as it comes.
    orRefusal(quillmark.fetchTestSpec({ path, teamName }), '仕様書の取得に失敗しました').then((reply) => {
      if (isLatest()) setReading(reply);
    });
    // Runs when the path or team changes and when the dialog closes. A slow reply for the earlier
    // path is then dropped instead of overwriting the newer spec.
    return () => latest.invalidate();
  }, [path, teamName]);
  return reading;
}

interface SpecViewerModalProps {
  unit: TestUnit;
  teamName: string;
  onClose(): void;
}

/** What a unit tests, in the words of its spec. */
export function SpecViewerModal({ unit, teamName, onClose }: SpecViewerModalProps) {
  const reading = useSpec(unit.specDoc, teamName);
  return (
    <ResizableDialog
      icon={FileText}
      title={`${unit.name} のテスト内容`}
      subtitle={unit.specDoc && <span className="font-mono">{unit.specDoc}</span>}
      storageKey={SIZE_STORAGE_KEY}
      defaultSize={defaultSize}
      minWidth={MIN_WIDTH}
      minHeight={MIN_HEIGHT}
      onClose={onClose}
    >
      {unit.description && (
        <p className="mb-4 rounded-lg border border-accent/35 bg-accent/10 px-3 py-2 text-sm">{unit.description}</p>
      )}
      {reading === null && <Loading label="仕様書を読み込み中…" />}
      {reading && 'error' in reading && (
        <p role="alert" className="text-sm text-warning wrap-anywhere">
          {reading.error}
        </p>
      )}
      {reading && 'markdown' in reading && <Markdown>{reading.markdown}</Markdown>}
    </ResizableDialog>
  );
}
