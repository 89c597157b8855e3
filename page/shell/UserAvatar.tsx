import clsx from 'clsx';
import { useState } from 'react';
import { avatarUrl } from '#shared/core/platform';
import { memberPictures } from './avatarSources';
import { useProfileStore } from './profileStore';

interface UserAvatarProps {
  name: string;
  memberId?: string;
  /** A picture that the caller knows. */
  src?: string;
  /** The signed-in user's own. */
  self?: boolean;
  /** The circle's width in pixels. */
  size?: number;
  className?: string;
}

/** The same name has the same colour on every page and every machine. */
export function avatarColor(name: string): string {
  let hash = 0;
  for (const character of name) hash = (hash * 31 + (character.codePointAt(0) ?? 0)) % 360;
  return `hsl(${hash} 48% 46%)`;
}

/** What stands for a project where its name has no room. */
export const teamInitial = (name: string) => [...name.trim()].slice(0, 2).join('');

/** The own picture comes from the profile alone; without one the user sees the initial, as everybody does. */
function usePicture({ memberId, src, self }: UserAvatarProps): string | undefined {
  const profile = useProfileStore((store) => store.profile);
  if (profile && (self || profile.memberId === memberId)) {
    return avatarUrl(profile.memberId, profile.avatarVersion) ?? undefined;
  }
  return src ?? (memberId ? memberPictures.find(memberId) : undefined);
}

export function UserAvatar(props: UserAvatarProps) {
  const { name, size = 32, className } = props;
  const picture = usePicture(props);
  const [failed, setFailed] = useState<string>();
  return (
    <span
      title={name}
      style={{ width: size, height: size, fontSize: Math.round(size * 0.4), background: avatarColor(name) }}
      className={clsx(
        'inline-flex shrink-0 items-center justify-center rounded-full leading-none font-bold text-white select-none',
        className,
      )}
    >
      {picture && picture !== failed ? (
        <img
          src={picture}
          alt={`${name}のプロフィール画像`}
          draggable={false}
          onError={() => setFailed(picture)}
          className="size-full rounded-[inherit] object-cover"
        />
      ) : (
        [...name][0]?.toUpperCase()
      )}
    </span>
  );
}
