/*
 * Shows one picture at a time over the window, driven by a small store. Any code can call `open`
 * on the store; the mounted component then draws the picture in a modal, and closing clears the
 * store, which removes the modal again.
 */
import { X } from 'lucide-react';
import { Dialog } from 'radix-ui';
import { create } from 'zustand';
import { Modal } from '../kit';

interface LightboxStore {
  /** The picture shown. Absent: the lightbox is closed. */
  src?: string;
  /**
   * Empty when the caller gave none; the dialog's hidden title then falls back to a general word.
   */
  alt: string;
  open(src: string, alt?: string): void;
  close(): void;
}

export const useLightboxStore = create<LightboxStore>()((set) => ({
  src: undefined,
  alt: '',
  // Sets both fields, so a picture opened without a description does not keep that of the one
  // before.
  open: (src, alt = '') => set({ src, alt }),
  close: () => set({ src: undefined, alt: '' }),
}));

/** The one picture viewer, over the whole window. Mounted once. */
export function Lightbox() {
  const { src, alt, close } = useLightboxStore();
  // Comes after the store hook, which has to run on every render for `open` to be noticed.
  if (src === undefined) return null;
  return (
    <Modal bare level="lightbox" onClose={close}>
      <Dialog.Title className="sr-only">{alt || '画像'}</Dialog.Title>
      <img
        src={src}
        alt={alt}
        className="fixed inset-0 m-auto max-h-[92%] max-w-[92%] animate-pop-in rounded-lg bg-white object-contain"
      />
      <button
        type="button"
        aria-label="閉じる"
        onClick={close}
        className="fixed top-4 right-4 flex size-9 cursor-pointer items-center justify-center rounded-full bg-black/60 text-white hover:bg-black focus-visible:outline-white"
      >
        <X className="size-5" />
      </button>
    </Modal>
  );
}
