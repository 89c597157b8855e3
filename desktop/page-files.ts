/*
 * Turns the pathname of an address into a file below one folder and reads it, with a content type
 * chosen by extension.
 */
import { readFile } from 'node:fs/promises';
import { extname, join, resolve, sep } from 'node:path';

const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
};

interface PageFile {
  contentType: string;
  bytes: Buffer;
}

/** A file of the built page by the path of its address; null when the folder holds no such file. */
export async function readPageFile(folder: string, pathname: string): Promise<PageFile | null> {
  try {
    const root = resolve(folder);
    // Decoded before joining, so that `join` resolves an encoded `..` ahead of the check below. A
    // malformed escape throws and ends as null.
    const path = join(root, decodeURIComponent(pathname === '/' ? '/index.html' : pathname));
    // With root `/a/page`, the path `/a/page-secrets/a.txt` fails only because of the separator.
    if (!path.startsWith(root + sep)) return null;
    const contentType = CONTENT_TYPES[extname(path).toLowerCase()] ?? 'application/octet-stream';
    return { contentType, bytes: await readFile(path) };
  } catch {
    return null;
  }
}
