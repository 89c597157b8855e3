import type { ReactNode } from 'react';
import { useLightboxStore } from '../shell';

/** What the pages show of a case in the same way. */

export const BulletLines = ({ lines, className }: { lines: readonly string[]; className?: string }) => (
  <ul className={className}>
    {lines.map((line, index) => (
      <li key={index} className="pl-[1em] -indent-[1em] wrap-anywhere whitespace-pre-line">
        ・{line}
      </li>
    ))}
  </ul>
);

/** In the place of a picture that the result did not bring. */
export const MissingScreenshot = ({ name }: { name: string }) => (
  <span
    title="スクリーンショットはCloudflareテストセンターの実行結果から確認できます"
    className="inline-block max-w-full truncate rounded-md border border-line bg-hover px-2 py-0.5 font-mono text-xs text-mute"
  >
    {name}
  </span>
);

interface ScreenshotProps {
  src: string;
  alt: string;
  /** What the large picture is called. */
  caption: string;
  className: string;
}

export const Screenshot = ({ src, alt, caption, className }: ScreenshotProps): ReactNode => (
  <button
    type="button"
    onClick={() => useLightboxStore.getState().open(src, caption)}
    className="cursor-zoom-in overflow-hidden rounded-lg border border-line hover:border-accent"
  >
    <img src={src} alt={alt} className={className} />
  </button>
);
