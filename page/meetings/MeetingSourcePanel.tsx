/*
 * Renders the form that names a meeting by URL and date and starts its preview. The values live in
 * the import store, so the inputs write straight to it and submitting passes no arguments. Once a
 * preview exists, the fields and the submit button stay locked, which keeps the shown input in
 * step with the preview made from it. The button that clears the screen is blocked only while
 * something is running.
 */
import { Eraser, Video } from 'lucide-react';
import type { FormEvent } from 'react';
import { japanDate } from '#shared/meetings/meetingDays';
import { MEETING_SOURCE_EXAMPLE } from '#shared/meetings/meetingImport';
import { Button, Field, Fields, Panel, Select, TextField, Tooltip } from '../kit';
import { CaptionedTitle } from './CaptionedTitle';
import { useMeetingImportStore } from './importStore';

/**
 * Together with today this makes 30 days to choose from: on 30 June the earliest date is 1 June.
 */
const DAYS_BACK = 29;

/** Which meeting it is about. */
export function MeetingSourcePanel() {
  // Choosing from the history only fills in the URL. That select always has the empty value, so it
  // falls back to its prompt and the same URL can be chosen again.
  const { meetingUrl, meetingUrlHistory, meetingDate, preview, busy } = useMeetingImportStore();
  // Actions are taken from getState, as they are only called and need no subscription.
  const { setMeetingUrl, setMeetingDate, previewMeeting, resetSession } = useMeetingImportStore.getState();
  // Taken anew on each render, so the date limits move on after midnight in Japan once the panel
  // renders again.
  const today = new Date();
  // Other work sets busy too and disables the button; only reading the preview gives it the
  // progress text.
  const isReading = busy === 'preview';

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    previewMeeting();
  }

  return (
    <Panel
      icon={<Video className="size-4" aria-hidden />}
      title={<CaptionedTitle caption="Source">会議を指定</CaptionedTitle>}
    >
      <form onSubmit={submit} className="flex flex-col gap-4">
        <Fields busy={busy !== null || preview !== null} className="flex min-w-0 flex-wrap items-end gap-3">
          <Field
            label="会議URL（Google Meetの参加URL、または会議メモのGoogleドキュメントURL）"
            className="min-w-80 flex-1 basis-full"
          >
            <TextField
              aria-label="会議URL"
              inputMode="url"
              spellCheck={false}
              placeholder={MEETING_SOURCE_EXAMPLE}
              value={meetingUrl}
              onChange={(event) => setMeetingUrl(event.target.value)}
            />
          </Field>
          {meetingUrlHistory.length > 0 && (
            <Field label="登録済みURLから選択" className="min-w-60 flex-1">
              <Select
                aria-label="登録済みの会議URL"
                value=""
                onChange={(event) => event.target.value && setMeetingUrl(event.target.value)}
              >
                <option value="">URLを選択してください</option>
                {meetingUrlHistory.map((url) => (
                  <option key={url}>{url}</option>
                ))}
              </Select>
            </Field>
          )}
          <Field label="会議日（日本時間）" className="w-44">
            <TextField
              type="date"
              aria-label="会議日"
              min={japanDate(today, -DAYS_BACK)}
              max={japanDate(today)}
              value={meetingDate}
              onChange={(event) => setMeetingDate(event.target.value)}
            />
          </Field>
        </Fields>
        <div className="flex flex-wrap justify-end gap-2">
          <Tooltip text="入力とプレビュー結果を消して最初からやり直します">
            <Button
              tone="quiet"
              icon={<Eraser className="size-3.5" aria-hidden />}
              disabled={busy !== null}
              onClick={resetSession}
            >
              画面をクリア
            </Button>
          </Tooltip>
          <Button
            type="submit"
            tone={preview ? 'plain' : 'accent'}
            busy={isReading}
            disabled={!isReading && (busy !== null || preview !== null || meetingUrl.trim() === '')}
            className="min-w-44"
          >
            {isReading ? '会議を解析中…' : 'チケットをプレビュー'}
          </Button>
        </div>
      </form>
    </Panel>
  );
}
