/*
 * Collects an incident report: the target project and environment, a description with pasted
 * screenshots, and a severity. The input lives in the incident store, not in the component, so the
 * fields read from it and write back through `setInput`. The component works out whether an
 * investigation may start, but leaves starting it to the parent through `onInvestigate`. While the
 * store counts as locked, the inputs are disabled and the pictures can only be viewed.
 */
import clsx from 'clsx';
import { Siren } from 'lucide-react';
import type { AppSettings } from '#shared/core/settings';
import { INCIDENT_INVESTIGATION_MODEL_NAME, incidentSeverityLabel } from '#shared/incidents/incidentLabels';
import { INCIDENT_REPORT_MAX } from '#shared/incidents/investigation';
import { QA_MAX_IMAGES } from '#shared/voice/questions';
import { SeverityChoice } from '../compose';
import { Button, Field, Panel, TextArea } from '../kit';
import { QaTargetSelector, QuestionPictures, Thumbnail } from '../voice';
import { isLocked, useIncidentStore } from './incidentStore';

/**
 * The line break inside the template literal is kept, so the placeholder spans two lines.
 */
const EXAMPLE = `例: 7/14 10:20ごろ、受注一覧で「確定」を押すと「保存に失敗しました」と表示されて確定できません。
複数人で発生しています。見積 Q-1024 で再現します。`;
/**
 * Gives SeverityChoice a title for P0 and P1, taken from the shared labels so that the wording is
 * the same wherever they are used.
 */
const SEVERITY_TEXTS = {
  P0: { title: incidentSeverityLabel('P0') },
  P1: { title: incidentSeverityLabel('P1') },
};

interface IncidentComposerProps {
  settings: AppSettings;
  teamName: string;
  /** Why the project's code cannot be looked at. */
  blocked: string | null;
  /**
   * Receives no arguments; what was entered is in the store by then, since each change is written
   * there at once.
   */
  onInvestigate(): void;
}

/** Where people write what has happened. */
export function IncidentComposer({ settings, teamName, blocked, onInvestigate }: IncidentComposerProps) {
  // Subscribes without a selector, so changes anywhere in this store render the form again,
  // including those made during an investigation.
  const incident = useIncidentStore();
  const { input, busy, answer, uploading, uploadError } = incident;
  // Actions are only called, never displayed, so they are taken from the current state without
  // another subscription. Callers of `setInput` pass just the fields they change and count on the
  // others being kept.
  const { setInput, pasteImage, removeImage } = useIncidentStore.getState();
  const { report, images, environment, severity } = input;
  const locked = isLocked(incident);
  // Measures the trimmed text, as the counter below does, so spaces and line breaks at either end
  // do not use up the limit. A report of exactly INCIDENT_REPORT_MAX characters is still accepted.
  const isTooLong = report.trim().length > INCIDENT_REPORT_MAX;
  // An upload in progress holds the start back, so an investigation does not begin before its
  // pictures are there. A report of nothing but spaces counts as empty.
  const canInvestigate = !locked && !uploading && blocked === null && report.trim() !== '' && !isTooLong;

  // The start button is left out of the disabled rule while busy, so it shows its busy look
  // instead. It loses the accent once an answer exists, as a further run is then no longer the
  // main step. Locked pictures are plain thumbnails, because QuestionPictures would offer removal.
  return (
    <Panel icon={<Siren className="size-4" aria-hidden />} title="障害を報告">
      <div className="flex flex-col gap-4">
        <QaTargetSelector
          settings={settings}
          teamName={teamName}
          environment={environment}
          disabled={locked}
          onChange={(chosen, chosenEnvironment) => setInput({ teamName: chosen, environment: chosenEnvironment })}
        />
        <div className="flex flex-col gap-2">
          <Field
            label="障害の内容"
            hint="いつ・どの画面で・何をしたら・何が起きたかを書いてください。エラーメッセージや該当データ(見積番号など)があると原因の特定が早まります。"
          >
            <TextArea
              rows={6}
              disabled={locked}
              placeholder={EXAMPLE}
              value={report}
              // From the first word on, the report stays with its project.
              onChange={(event) => setInput({ teamName, report: event.target.value })}
              onPaste={pasteImage}
            />
          </Field>
          <div className="flex items-center justify-between gap-3 text-xs text-mute">
            スクリーンショットはコピペで添付(最大{QA_MAX_IMAGES}枚)
            <span className={clsx('tabular-nums', isTooLong && 'font-semibold text-danger')}>
              {report.trim().length} / {INCIDENT_REPORT_MAX}
            </span>
          </div>
          {uploadError !== null && (
            <p role="alert" className="text-xs text-danger">
              {uploadError}
            </p>
          )}
          {locked ? (
            <div className="flex flex-wrap gap-2.5 empty:hidden">
              {images.map(({ assetUrl, previewUrl }) => (
                <Thumbnail key={assetUrl} src={previewUrl} className="size-14" />
              ))}
            </div>
          ) : (
            <QuestionPictures images={images} uploading={uploading} onRemove={removeImage} />
          )}
        </div>
        <div className="flex flex-col gap-1.5">
          <p className="text-xs font-semibold text-mute">重大度</p>
          <SeverityChoice
            label="重大度"
            value={severity}
            onChange={(chosen) => setInput({ severity: chosen })}
            texts={SEVERITY_TEXTS}
            disabled={locked}
          />
          <p className="text-xs text-mute">調査後にAIの判定で更新されます。発行前に変更できます。</p>
        </div>
        <div className="flex items-center gap-3">
          <Button
            tone={answer === null ? 'accent' : 'plain'}
            busy={busy}
            disabled={!busy && !canInvestigate}
            onClick={onInvestigate}
          >
            {busy ? '調査中' : `${INCIDENT_INVESTIGATION_MODEL_NAME} で調査する`}
          </Button>
          {!busy && (
            <p className="text-xs text-mute">
              {blocked ?? '対象リポジトリのコードを読み取り専用で確認し、原因と対応方法を起案します(5〜15分)。'}
            </p>
          )}
        </div>
      </div>
    </Panel>
  );
}
