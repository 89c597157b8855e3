/*
 * Shows the pictures attached to a question in progress, with a way to remove each, and a status
 * line while an upload runs. The draft is owned by the caller, so removal is merely reported. Each
 * thumbnail opens its picture through the shared lightbox store.
 */
import { RemoveAttachmentBadge } from '../compose';
import { Spinner } from '../kit';
import { useLightboxStore } from '../shell';
import type { QuestionDraft } from './qaDraftStore';

/**
 * Picked from the draft type, so the props change with it.
 */
interface PicturesProps extends Pick<QuestionDraft, 'images' | 'uploading'> {
  /**
   * assetUrl identifies a picture, here and as the React key; previewUrl is just what the
   * thumbnail displays.
   */
  onRemove(assetUrl: string): void;
}

/** The pictures of a question that is being written. */
export function QuestionPictures({ images, uploading, onRemove }: PicturesProps) {
  // A first upload has no picture to show yet but still needs its status line, so both conditions
  // must hold.
  if (images.length === 0 && !uploading) return null;
  return (
    <div className="flex flex-wrap items-center gap-2.5">
      {images.map(({ assetUrl, previewUrl }) => (
        <div key={assetUrl} className="group relative">
          <Thumbnail src={previewUrl} className="size-14" />
          <RemoveAttachmentBadge label="画像を削除" onRemove={() => onRemove(assetUrl)} />
        </div>
      ))}
      {uploading && (
        <span role="status" className="flex items-center gap-1.5 text-xs text-mute">
          <Spinner className="size-3.5" />
          画像をアップロード中…
        </span>
      )}
    </div>
  );
}

/** A picture that opens in full size. */
export const Thumbnail = ({ src, className }: { src: string; className: string }) => (
  <button
    type="button"
    onClick={() => useLightboxStore.getState().open(src, '添付画像')}
    className="block cursor-zoom-in rounded-lg"
  >
    <img src={src} alt="添付画像" className={`${className} rounded-lg border border-line bg-raised object-cover`} />
  </button>
);
