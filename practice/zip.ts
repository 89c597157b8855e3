/*
 * Builds a ZIP archive in memory: compressed entries one after another, then the central directory
 * and the end record, tied together by a running byte offset.
 */
import { crc32, deflateRawSync } from 'node:zlib';

/** A ZIP archive of some text files. */
export function zip(files: Readonly<Record<string, string>>): Buffer {
  const parts: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const [name, text] of Object.entries(files)) {
    const content = Buffer.from(text);
    const packed = deflateRawSync(content);
    // What the local header and the directory say alike: version, flags, method, time, sizes, length of the name.
    const common = Buffer.alloc(26);
    common.writeUInt16LE(20, 0);
    common.writeUInt16LE(8, 4);
    common.writeUInt16LE(0x21, 8);
    common.writeUInt32LE(crc32(content), 10);
    common.writeUInt32LE(packed.length, 14);
    common.writeUInt32LE(content.length, 18);
    // Counts bytes, not characters: é takes two in UTF-8.
    common.writeUInt16LE(Buffer.byteLength(name), 22);
    const local = Buffer.concat([Buffer.from('PK\x03\x04'), common, Buffer.from(name), packed]);
    const rest = Buffer.alloc(14);
    // Where this entry's local header starts, so it is written before the offset grows. If the
    // first entry takes 100 bytes, the second records 100.
    rest.writeUInt32LE(offset, 10);
    directory.push(Buffer.from('PK\x01\x02\x14\x00'), common, rest, Buffer.from(name));
    parts.push(local);
    offset += local.length;
  }
  const central = Buffer.concat(directory);
  const count = Object.keys(files).length;
  const end = Buffer.alloc(22);
  end.write('PK\x05\x06');
  end.writeUInt16LE(count, 8);
  end.writeUInt16LE(count, 10);
  end.writeUInt32LE(central.length, 12);
  // By now the offset is the length of all entries, which is where the directory starts.
  end.writeUInt32LE(offset, 16);
  return Buffer.concat([...parts, central, end]);
}
