/*
 * Lets the user change their name and picture. The name is kept as local text and goes to the
 * profile store on submit, while the picture buttons call the store's actions directly. Both
 * halves read the store's single busy flag, so a running picture job shows on the name's button
 * too. A failed rename is also reported as the page's error.
 */
import { Check, ImagePlus, Trash2 } from 'lucide-react';
import { type SubmitEvent, useEffect, useState } from 'react';
import { NAME_MAX } from '#shared/core/settings';
import { Button, TextField } from '../kit';
import { UserAvatar, useProfileStore } from '../shell';
import type { SettingsForm } from './settingsForm';

const SAVED_NOTE_MS = 2000;

/** The user's name and picture, as everybody sees them. */
export function ProfileSettings({ settings: { userName }, setPageError }: SettingsForm) {
  // The field "of" holds the userName that the text started from. If userName turns from "A" to
  // "B", the two differ and the text becomes "B"; while they are equal, typing is kept. The
  // comparison runs during render, so React renders again before the outdated text reaches the
  // screen.
  const [name, setName] = useState({ text: userName, of: userName });
  const [saved, setSaved] = useState(false);
  // The server may know the user by another name than the one typed here last.
  if (name.of !== userName) setName({ text: userName, of: userName });
  // " Ann " counts as "Ann". Blanks alone give an empty text, which disables the button and lets
  // the avatars fall back to userName.
  const wanted = name.text.trim();
  const busy = useProfileStore((store) => store.busy);

  // Takes the note away after 2000 ms, and the cleanup stops the timer if the form goes first.
  // Another save while the note is visible doesn't restart the timer, because saved is already
  // true.
  useEffect(() => {
    if (!saved) return;
    const timer = setTimeout(() => setSaved(false), SAVED_NOTE_MS);
    return () => clearTimeout(timer);
  }, [saved]);

  async function save(event: SubmitEvent) {
    event.preventDefault();
    if (!wanted || wanted === userName) return;
    setPageError(null);
    // The error is read from the store after the rename has ended, since a value taken at render
    // would be older. An empty text becomes null, which shows no page error.
    if (await useProfileStore.getState().rename(wanted)) setSaved(true);
    else setPageError(useProfileStore.getState().error || null);
  }

  return (
    <div className="flex flex-col gap-5">
      <ProfileAvatarSettings name={wanted || userName} />
      <form onSubmit={save} className="flex flex-wrap items-center gap-3">
        <UserAvatar name={wanted || userName} self size={28} />
        <TextField
          aria-label="プロフィールの名前"
          maxLength={NAME_MAX}
          value={name.text}
          onChange={(event) => setName({ text: event.target.value, of: userName })}
          className="w-64"
        />
        <Button type="submit" busy={busy} disabled={!wanted || wanted === userName}>
          保存
        </Button>
        {saved && (
          <span role="status" className="flex items-center gap-1 text-sm text-success">
            <Check className="size-4" aria-hidden />
            保存しました
          </span>
        )}
      </form>
    </div>
  );
}

function ProfileAvatarSettings({ name }: { name: string }) {
  const { profile, busy, error, choose, remove, load } = useProfileStore();
  // Until a profile is there, the button for choosing a picture stays disabled.
  useEffect(() => {
    load();
  }, [load]);
  // A missing profile and an empty avatarVersion both count as no picture, which hides the delete
  // button and changes the label of the other.
  const hasPicture = Boolean(profile?.avatarVersion);
  return (
    <div className="flex items-center gap-4">
      <UserAvatar name={name} self size={72} />
      <div className="min-w-0">
        <h3 className="text-sm font-semibold">プロフィール画像</h3>
        <p className="mt-0.5 text-xs text-mute">PNG・JPEG、10MBまで。中央を正方形に切り抜いて保存します。</p>
        <div className="mt-2 flex flex-wrap gap-2">
          <Button
            size="small"
            busy={busy}
            disabled={!profile}
            onClick={choose}
            icon={<ImagePlus className="size-3.5" aria-hidden />}
          >
            {hasPicture ? '画像を変更' : '画像を選ぶ'}
          </Button>
          {hasPicture && (
            <Button
              size="small"
              tone="quiet"
              disabled={busy}
              onClick={remove}
              icon={<Trash2 className="size-3.5" aria-hidden />}
            >
              画像を削除
            </Button>
          )}
        </div>
        {error && (
          <p role="alert" className="mt-2 text-sm text-danger">
            {error}
          </p>
        )}
      </div>
    </div>
  );
}
