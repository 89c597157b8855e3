/*
 * Edits how a project is operated: two switches, a note and a Chatwork room ID. The switches show
 * values taken from the profile, so they move when the profile does, while the texts are tracked
 * as typed changes against it. Each control ends in saveWith, which joins the changed texts with
 * the control's own change into one request. The texts are settled only when save reports success.
 */
import { Check, GitMerge, MessageSquare, Rocket } from 'lucide-react';
import { useState } from 'react';
import { Button, Field, Fields, Notice, Spinner, Switch, TextArea, TextField } from '../kit';
import { effectiveAutoMergeHumanVerified, formatLocalDateTime } from '../shell';
import type { ProfileFields, useTeamProfile } from './teamProfile';
import { useTypedFields } from './typedFields';

/**
 * Empty passes, which lets a room be cleared. "123456789" passes as well; "12a" and a run of 21
 * digits don't.
 */
const CHATWORK_ROOM_ID_PATTERN = /^\d{0,20}$/;

/** How a project is operated. Each control saves all that stands here, so nothing typed gets lost by a switch. */
export function ProductionFlagForm({ profile, loading, error, save }: ReturnType<typeof useTeamProfile>) {
  const [saving, setSaving] = useState(false);
  // Without a profile both texts are empty, production counts as off and the stored merge choice
  // as on.
  const { note = '', chatworkRoomId = '' } = profile ?? {};
  const { wanted, isChanged, fieldProps, settle } = useTypedFields({ note, chatworkRoomId });
  const inProduction = profile?.inProduction ?? false;
  // The stored choice, where a missing value counts as on. The merge switch sends the opposite of
  // this value, so its first press on a profile without one sends false.
  const autoMergeHumanVerified = profile?.autoMergeHumanVerified ?? true;
  // What the merge switch displays, which is kept apart from the stored choice that a press flips.
  // During production the switch is disabled, so the stored choice can't be changed from here.
  const merges = effectiveAutoMergeHumanVerified(profile);
  const isRoomValid = CHATWORK_ROOM_ID_PATTERN.test(wanted('chatworkRoomId'));

  // Sends the changed texts plus the given change, which is spread last and would win over a text
  // with the same key. With a note "x" typed, turning production on sends { note: "x",
  // inProduction: true }. The two text buttons pass no change and send the texts alone.
  async function saveWith(change: Partial<ProfileFields> = {}) {
    if (saving) return;
    // Unchanged texts are left out. An invalid room ID is left out too, so it doesn't stop a
    // switch or the note from being saved, and it isn't settled as if it had been stored.
    const texts = {
      ...(isChanged('note') && { note: wanted('note') }),
      ...(isChanged('chatworkRoomId') && isRoomValid && { chatworkRoomId: wanted('chatworkRoomId') }),
    };
    setSaving(true);
    // settle gets the very texts that were sent, not what the fields hold by the time the reply
    // comes. When save gives false, nothing is settled.
    if (await save({ ...texts, ...change })) settle(texts);
    setSaving(false);
  }

  return (
    <div className="flex flex-col items-start gap-4 rounded-card border border-line p-4">
      <Fields busy={saving || loading} className="flex w-full min-w-0 flex-col items-start gap-2">
        <Switch
          checked={inProduction}
          onChange={(value) => saveWith({ inProduction: value })}
          hint="利用者が実際に使っている状態。ONにすると本番反映やデータ操作で注意を促します。 全ユーザー共通の値で、正本はCloudflare基盤の運用状態です"
        >
          <span className="inline-flex items-center gap-1.5 font-semibold">
            <Rocket className={inProduction ? 'size-3.5 text-danger' : 'size-3.5 text-mute'} aria-hidden />
            本番運用中
            {(saving || loading) && <Spinner className="size-3.5" />}
          </span>
        </Switch>
        <Switch
          checked={merges}
          disabled={inProduction}
          onChange={() => saveWith({ autoMergeHumanVerified: !autoMergeHumanVerified })}
          hint={mergeHint(inProduction, merges)}
        >
          <span className="inline-flex items-center gap-1.5 font-semibold">
            <GitMerge className="size-3.5 text-mute" aria-hidden />
            人間検証ありのチケットをdevへ自動マージ
          </span>
        </Switch>
      </Fields>

      <Field label="運用メモ(任意)" className="w-full">
        <TextArea
          rows={2}
          maxLength={200}
          placeholder="本番URL・稼働開始日・窓口など"
          className="resize-none"
          {...fieldProps('note')}
        />
      </Field>
      <div className="flex w-full flex-wrap items-center justify-between gap-2">
        <p className="text-xs text-mute">
          {profile && `${profile.updatedBy} が ${formatLocalDateTime(profile.updatedAt)} に更新`}
        </p>
        <Button
          size="small"
          disabled={!isChanged('note') || saving || loading}
          onClick={() => saveWith()}
          icon={<Check className="size-3.5" aria-hidden />}
        >
          メモを保存
        </Button>
      </div>

      <Field
        label={
          <span className="inline-flex items-center gap-1.5">
            <MessageSquare className="size-3.5" aria-hidden />
            CHATWORK通知先ルームID(任意)
          </span>
        }
        error={!isRoomValid && '数字だけで入力してください'}
        hint="チケット完了・人間検証依頼・デプロイ結果の通知をこのルームへ送ります。空のときは基盤の共通ルームへ届きます。 ルームIDはChatworkのルームURL「#!rid」に続く数字です"
        className="w-full border-t border-line pt-4"
      >
        <TextField
          aria-label="Chatwork通知先ルームID"
          inputMode="numeric"
          maxLength={20}
          placeholder="例: 123456789"
          className="w-56 font-mono"
          {...fieldProps('chatworkRoomId')}
        />
      </Field>
      <Button
        size="small"
        disabled={!isChanged('chatworkRoomId') || !isRoomValid || saving || loading}
        onClick={() => saveWith()}
        icon={<Check className="size-3.5" aria-hidden />}
        className="self-end"
      >
        通知先を保存
      </Button>
      {error !== null && (
        <Notice tone="warning" className="w-full">
          {error}
        </Notice>
      )}
    </div>
  );
}

/**
 * Production is tested first and outweighs the second argument: mergeHint(true, true) gives the
 * production text.
 */
function mergeHint(inProduction: boolean, merges: boolean): string {
  if (inProduction) {
    return '本番運用中は自動マージしません。機械検証OK後にプレビュー環境へ配信して止まり、チケット詳細の「devにマージ」で反映します';
  }
  return merges
    ? 'ONのとき、機械検証OK後にdevへマージしてから人間検証ありへ移します。OFFにすると本番運用中と同じく、プレビュー環境で検証してから「devにマージ」で反映します'
    : 'OFFのため、機械検証OK後にプレビュー環境へ配信して止まり、チケット詳細の「devにマージ」で反映します';
}
