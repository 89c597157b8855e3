import type { ClipboardEvent } from 'react';
import { quillmark } from '#bridge/page';

/** The bridge carries text. */
async function toBase64(file: File): Promise<string> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const parts: string[] = [];
  // A call takes only so many arguments.
  for (let start = 0; start < bytes.length; start += 0x8000) {
    parts.push(String.fromCharCode(...bytes.subarray(start, start + 0x8000)));
  }
  return btoa(parts.join(''));
}

/** Hands a file to the ticket server, which answers with the address to link to. */
export const uploadToTickets = async (file: File) =>
  quillmark.uploadFile({
    filename: file.name || 'clipboard.png',
    contentType: file.type || 'application/octet-stream',
    data: await toBase64(file),
  });

/** The picture that somebody pastes. Null: anything else, which the field takes itself. */
export const pastedPicture = ({ clipboardData }: ClipboardEvent): DataTransferItem | null =>
  [...clipboardData.items].find(({ type }) => type.startsWith('image/')) ?? null;
