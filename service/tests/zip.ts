import { inflateRawSync } from 'node:zlib';
import { Failure } from '#shared/lib/failure';

const EOCD_SIGNATURE = 0x06054b50;
const CENTRAL_SIGNATURE = 0x02014b50;
const EOCD_BYTES = 22;
const CENTRAL_BYTES = 46;
const LOCAL_BYTES = 30;
/** The end record stands before a comment of at most 64 KB. */
const SEARCHED_BYTES = 70_000;
const DEFLATE = 8;

function findEndRecord(bytes: Buffer): number | null {
  const first = Math.max(0, bytes.length - SEARCHED_BYTES);
  for (let at = bytes.length - EOCD_BYTES; at >= first; at -= 1) {
    if (bytes.readUInt32LE(at) === EOCD_SIGNATURE) return at;
  }
  return null;
}

function unpack(data: Buffer, method: number): Buffer | null {
  if (method !== DEFLATE) return data;
  try {
    return inflateRawSync(data);
  } catch {
    return null;
  }
}

/**
 * The files of a ZIP archive by name; none when the data is no archive. A file that is damaged is left out.
 * `isWanted` spares unpacking the others.
 */
export function readZipEntries(bytes: Buffer, isWanted: (name: string) => boolean = () => true): Map<string, Buffer> {
  const entries = new Map<string, Buffer>();
  const end = findEndRecord(bytes);
  if (end === null) return entries;
  const count = bytes.readUInt16LE(end + 10);
  let at = bytes.readUInt32LE(end + 16);
  for (let index = 0; index < count; index += 1) {
    if (at + CENTRAL_BYTES > bytes.length || bytes.readUInt32LE(at) !== CENTRAL_SIGNATURE) break;
    const nameEnd = at + CENTRAL_BYTES + bytes.readUInt16LE(at + 28);
    const name = bytes.toString('utf8', at + CENTRAL_BYTES, nameEnd);
    if (isWanted(name)) {
      const data = unpack(entryData(bytes, at), bytes.readUInt16LE(at + 10));
      if (data) entries.set(name, data);
    }
    at = nameEnd + bytes.readUInt16LE(at + 30) + bytes.readUInt16LE(at + 32);
  }
  return entries;
}

/** The size stands in the central directory alone: archives written in one go leave it out elsewhere. */
function entryData(bytes: Buffer, central: number): Buffer {
  const local = bytes.readUInt32LE(central + 42);
  if (local + LOCAL_BYTES > bytes.length) throw new Failure('トレースのファイルが壊れています');
  const start = local + LOCAL_BYTES + bytes.readUInt16LE(local + 26) + bytes.readUInt16LE(local + 28);
  return bytes.subarray(start, start + bytes.readUInt32LE(central + 20));
}
