/*
 * Loads the list of a ticket's test recordings and plays the chosen one. The tab owns the list and
 * the choice; TestVideo obtains the playable address for one recording and handles playing and
 * saving. The list is fetched again when the ticket or team changes, whereas choosing another
 * recording only swaps the player.
 */
import { Download } from 'lucide-react';
import { useEffect, useState } from 'react';
import { quillmark } from '#bridge/page';
import type { CaseEvidenceItem } from '#shared/tests/evidence';
import { Button, Field, Loading, Notice, Select } from '../kit';
import { orRefusal } from '../shell';
import { useEvidenceSaving, useRecording } from './evidence';
import { formatEvidenceBytes } from './evidenceText';

interface TicketTestEvidenceTabProps {
  identifier: string;
  teamName: string;
}

/** Where the platform files what the tests of tickets left behind. */
const TICKET_TESTS = 'ticket-tests';

/**
 * The verdict is read from the start of the storage key: "pass/a" gives OK, "fail/a" gives NG, and
 * any other prefix counts as undecided.
 */
function verdictOf({ key }: CaseEvidenceItem): string {
  if (key.startsWith('pass/')) return 'OK';
  return key.startsWith('fail/') ? 'NG' : '未判定';
}

/** The recordings of a ticket's own test, whatever its outcome. */
export function TicketTestEvidenceTab({ identifier, teamName }: TicketTestEvidenceTabProps) {
  // Null means not loaded yet and shows the loading text, unless there is an error. An empty list
  // means loaded with no recordings, which has a message of its own.
  const [recordings, setRecordings] = useState<readonly CaseEvidenceItem[] | null>(null);
  const [error, setError] = useState<string | null>(null);
  // Holds only what the person has picked; null until then.
  const [chosenKey, setChosenKey] = useState<string | null>(null);
  useEffect(() => {
    // Belongs to one run of the effect. The cleanup sets it, so a reply for a previous ticket, or
    // one arriving after the tab has closed, is ignored.
    let isGone = false;
    // The ticket's identifier serves as the case key here.
    const request = quillmark.fetchCaseEvidence({ caseKey: identifier, teamName });
    orRefusal(request, 'テスト動画を読み込めませんでした').then((reply) => {
      if (isGone) return;
      if (!reply.ok) return setError(reply.error);
      // The reply can hold other kinds of evidence and other campaigns; only videos filed under
      // the ticket tests are kept.
      setRecordings(
        reply.evidence.items.filter(({ kind, campaignId }) => kind === 'video' && campaignId === TICKET_TESTS),
      );
    });
    return () => {
      isGone = true;
    };
  }, [identifier, teamName]);
  // Falls back to the first recording when nothing is picked or the picked key is not in the list.
  // It is undefined only if there are no recordings, and then neither selection nor player is
  // drawn.
  const chosen = recordings?.find(({ key }) => key === chosenKey) ?? recordings?.[0];

  return (
    <section aria-label="テスト結果の動画" className="scroll-area flex h-full flex-col gap-4 px-5 py-4">
      <header>
        <h3 className="text-base">テスト結果</h3>
        <p className="text-xs leading-relaxed text-mute">
          実際のブラウザ操作の録画です。OK・NGの両方を確認できます。複数の画面を使った実行は動画が分かれます。
        </p>
      </header>
      {error !== null && <Notice tone="danger">{error}</Notice>}
      {!recordings && error === null && <Loading label="録画を読み込んでいます…" />}
      {recordings?.length === 0 && (
        <p className="text-sm leading-relaxed text-mute">
          このチケットの録画はまだありません。動画保存機能の追加後に実行したテストから表示されます。
          保存期限を過ぎた動画は表示されません。
        </p>
      )}
      {recordings && chosen && (
        <>
          <Field label="実行日時・判定">
            <Select
              aria-label="表示するテスト動画"
              value={chosen.key}
              onChange={(event) => setChosenKey(event.target.value)}
            >
              {recordings.map((item, index) => (
                <option key={item.key} value={item.key}>
                  {verdictOf(item)} · {new Date(item.uploadedAt).toLocaleString('ja-JP')} · 動画 {index + 1} (
                  {formatEvidenceBytes(item.bytes)})
                </option>
              ))}
            </Select>
          </Field>
          <TestVideo key={chosen.key} item={chosen} teamName={teamName} />
        </>
      )}
    </section>
  );
}

/**
 * Kept outside the component, so the hook receives the same object on each render.
 */
const SAVING_TEXTS = { saved: () => '動画を保存しました', failed: '動画を保存できませんでした' };

/**
 * The tab gives it the recording's key as React key, so another choice mounts a new player and a
 * playback failure does not carry over.
 */
function TestVideo({ item, teamName }: { item: CaseEvidenceItem; teamName: string }) {
  // Nothing is returned while the address is being prepared, which shows the placeholder; after
  // that it carries an address or an error.
  const recording = useRecording(
    item.key,
    teamName,
    '動画を取得できませんでした。保存期間が過ぎている可能性があります',
  );
  // Set by the video element when it cannot load or play its source.
  const [isBroken, setBroken] = useState(false);
  // The key being saved is compared with this item's key to show the button as busy.
  const { savingKey, saveNotice, save } = useEvidenceSaving(teamName, SAVING_TEXTS);
  // A playback failure takes precedence over the error from fetching. The save button stays
  // available in both cases, and the message for playback points to it.
  const error = isBroken ? 'この動画を再生できません。動画を保存して確認してください' : recording?.error;
  return (
    <div className="flex flex-col gap-2">
      {error && <Notice tone="danger">{error}</Notice>}
      {!recording && <Loading label="動画を準備しています…" className="aspect-video rounded-lg bg-hover" />}
      {recording?.url && (
        <video
          src={recording.url}
          controls
          preload="metadata"
          aria-label={`${verdictOf(item)}のテスト動画`}
          onError={() => setBroken(true)}
          className="w-full rounded-lg bg-black"
        >
          <track kind="captions" />
        </video>
      )}
      <footer className="flex flex-wrap items-center gap-2">
        <span className="min-w-0 flex-1 font-mono text-xs text-mute wrap-anywhere">実行: {item.runId}</span>
        <Button
          size="small"
          busy={savingKey === item.key}
          icon={<Download aria-hidden className="size-3.5" />}
          onClick={() => save(item)}
        >
          動画を保存
        </Button>
      </footer>
      {saveNotice && (
        <p role="status" className="text-xs text-mute wrap-anywhere">
          {saveNotice}
        </p>
      )}
    </div>
  );
}
