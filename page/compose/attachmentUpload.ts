import { type ChangeEvent, type ClipboardEvent, useEffect, useState } from 'react';
import { createStore, useStore } from 'zustand';
import { MAX_UPLOAD_BYTES } from '#shared/board/issue';
import { z } from '#shared/lib/schema';
import { appendFileMarkdown, appendImageMarkdown, removeFileMarkdown, removeImageMarkdown } from '../shell';
import { conversionEnd } from './conversion';
import { pastedPicture, uploadToTickets } from './fileUpload';

/** A file that was uploaded for a text, as it is stored beside the unfinished text. The text holds a link to it. */
export const storedAttachmentSchema = z.object({
  /** Where the ticket server keeps it. */
  assetUrl: z.string(),
  name: z.string(),
  kind: z.enum(['image', 'file']),
});
type StoredAttachment = z.infer<typeof storedAttachmentSchema>;

export interface Attachment extends StoredAttachment {
  /** A picture's own address on this computer, or the server's; null for files. */
  previewUrl: string | null;
}

/** Derives the new text from the one that stands there at that moment, as the setters of React do. */
export type ChangeText = (change: (text: string) => string) => void;

interface AttachmentState {
  /** In the order in which their uploads ended. */
  attachments: readonly Attachment[];
  /** Uploads under way. */
  uploadCount: number;
  uploadError: string | null;
}

/** The files of one text. They outlive the component that shows them, so an upload ends well after it has gone. */
export function createAttachments(stored: readonly StoredAttachment[] = []) {
  const attachments = stored.map((file) => ({ ...file, previewUrl: file.kind === 'image' ? file.assetUrl : null }));
  const store = createStore<AttachmentState>()(() => ({ attachments, uploadCount: 0, uploadError: null }));
  let shown = false;

  async function send(file: File, changeText: ChangeText): Promise<void> {
    if (file.size > MAX_UPLOAD_BYTES) {
      store.setState({ uploadError: `「${file.name}」は10MBを超えているため添付できません` });
      return;
    }
    const reply = await uploadToTickets(file);
    if (!reply.ok) {
      store.setState({ uploadError: reply.error });
      return;
    }
    await conversionEnd();
    const { assetUrl } = reply;
    const name = file.name || 'clipboard.png';
    const isImage = file.type.startsWith('image/');
    const previewUrl = isImage ? (shown ? URL.createObjectURL(file) : assetUrl) : null;
    changeText((text) => (isImage ? appendImageMarkdown(text, assetUrl) : appendFileMarkdown(text, name, assetUrl)));
    store.setState((state) => ({
      attachments: [...state.attachments, { assetUrl, name, kind: isImage ? 'image' : 'file', previewUrl }],
    }));
  }

  return {
    store,

    /** Several go one after another. What went wrong with one of them stays said while the others follow. */
    async upload(chosen: File | File[], changeText: ChangeText): Promise<void> {
      const queue = [chosen].flat();
      store.setState(({ uploadCount }) => ({ uploadCount: uploadCount + queue.length, uploadError: null }));
      for (const file of queue) {
        try {
          await send(file, changeText);
        } catch {
          store.setState({ uploadError: 'ファイルのアップロードに失敗しました' });
        } finally {
          store.setState(({ uploadCount }) => ({ uploadCount: uploadCount - 1 }));
        }
      }
    },

    /** Takes the file and every link to it away. The ticket server keeps it. */
    remove(attachment: Attachment, changeText: ChangeText): void {
      const { assetUrl, name, kind } = attachment;
      forgetPreview(attachment);
      store.setState((state) => ({ attachments: state.attachments.filter((other) => other.assetUrl !== assetUrl) }));
      changeText((text) =>
        kind === 'image' ? removeImageMarkdown(text, assetUrl) : removeFileMarkdown(text, name, assetUrl),
      );
    },

    /** For a text that was sent or thrown away. */
    clear(): void {
      store.getState().attachments.forEach(forgetPreview);
      store.setState({ attachments: [], uploadError: null });
    },

    /** Called by the component that shows the files; what it gives back is called when that goes. */
    show(): () => void {
      shown = true;
      return () => {
        shown = false;
        store.getState().attachments.forEach(forgetPreview);
        store.setState(({ attachments }) => ({
          attachments: attachments.map((entry) => ({ ...entry, previewUrl: entry.previewUrl && entry.assetUrl })),
        }));
      };
    },
  };
}
export type Attachments = ReturnType<typeof createAttachments>;

function forgetPreview({ previewUrl }: Attachment): void {
  if (previewUrl?.startsWith('blob:')) URL.revokeObjectURL(previewUrl);
}

/**
 * The files of a text that is being written. `changeText` must reach the text also when its field has gone
 * meanwhile. Give `kept` attachments where they have to outlive the component.
 */
export function useAttachmentUpload(changeText: ChangeText, kept?: Attachments) {
  const [own] = useState(() => createAttachments());
  const files = kept ?? own;
  const { attachments, uploadCount, uploadError } = useStore(files.store);
  useEffect(() => files.show(), [files]);

  return {
    attachments,
    /** Nothing may be sent meanwhile: the file would be missing. */
    uploading: uploadCount > 0,
    uploadError,

    /** For the text field: a picture is uploaded, anything else is pasted as usual. */
    pasteImage(event: ClipboardEvent): void {
      const picture = pastedPicture(event);
      if (!picture) return;
      event.preventDefault();
      const file = picture.getAsFile();
      if (file) files.upload(file, changeText);
    },
    /** For the file picker. */
    pickFiles({ currentTarget: picker }: ChangeEvent<HTMLInputElement>): void {
      const chosen = [...(picker.files ?? [])];
      // Otherwise choosing the same file again would be no change.
      picker.value = '';
      files.upload(chosen, changeText);
    },
    removeAttachment: (attachment: Attachment) => files.remove(attachment, changeText),
    clearAttachments: files.clear,
  };
}
