/*
 * Sets for how many days finished and cancelled tickets stay visible, with a hint that names the
 * fetch limit belonging to the current choice.
 */
import { COMPLETED_VISIBLE_DAYS, COMPLETED_VISIBLE_DAYS_OPTIONS, completedIssueLimitFor } from '#shared/board/board';
import { Field, Select } from '../kit';
import type { SettingsForm } from './settingsForm';

export function BoardSettings({ settings: { completedVisibleDays }, change }: SettingsForm) {
  // A stored value outside the offered ones gets its own disabled option, so the select can still
  // show it. Were only 7 and 30 offered, a stored 45 would appear but could not be picked again.
  const isCustom = !COMPLETED_VISIBLE_DAYS_OPTIONS.includes(completedVisibleDays);
  return (
    <Field
      label="完了・キャンセルの表示期間"
      hint={`この期間に更新された完了・キャンセルのチケットをボードとフローに表示します。長くすると取得件数が増えます(1回の取得は最新${completedIssueLimitFor(completedVisibleDays)}件まで)`}
    >
      <Select
        value={completedVisibleDays}
        onChange={(event) => change({ completedVisibleDays: Number(event.target.value) })}
        className="w-56"
      >
        {isCustom && (
          <option value={completedVisibleDays} disabled>
            直近{completedVisibleDays}日(カスタム)
          </option>
        )}
        {COMPLETED_VISIBLE_DAYS_OPTIONS.map((days) => (
          <option key={days} value={days}>
            直近{days}日{days === COMPLETED_VISIBLE_DAYS && '(既定)'}
          </option>
        ))}
      </Select>
    </Field>
  );
}
