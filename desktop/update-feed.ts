import { createWriteStream } from 'node:fs';
import { copyFile, mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import type { Fetcher } from 'tuf-js';
import type { UpdateFeed } from './desktop';
import { program } from './program';

/** The name under which the feed holds the newest package for this kind of machine. */
const PACKAGE = `${process.platform}-${process.arch}.tar.gz`;

export interface Package {
  version: string;
  /** Answers the path of the archive, whose length and checksum are those that the feed has signed. */
  download(): Promise<string>;
}

/**
 * The newest package that the feed offers, or null. Trust begins with the list of keys that came with the
 * running version; what an earlier look saw stays in `folder`, so that nobody can pass off an old feed as new.
 */
export async function newestPackage(
  feed: UpdateFeed,
  folder: string,
  onProgress: (percent: number) => void,
): Promise<Package | null> {
  const { Updater } = await import('tuf-js');
  await mkdir(folder, { recursive: true });
  await copyFile(join(program.folder, 'update-root.json'), join(folder, 'root.json'));
  const updater = new Updater({
    metadataDir: folder,
    metadataBaseUrl: feed.address,
    targetBaseUrl: new URL('packages/', feed.address).href,
    fetcher: await feedFetcher(feed, folder, onProgress),
  });
  const target = await updater.getTargetInfo(PACKAGE);
  if (!target) return null;
  const { version } = target.custom;
  if (typeof version !== 'string' || !/^\d+\.\d+\.\d+$/.test(version)) throw new Error('The feed names no version');
  return { version, download: () => updater.downloadTarget(target, join(folder, PACKAGE)) };
}

async function feedFetcher(feed: UpdateFeed, folder: string, onProgress: (percent: number) => void): Promise<Fetcher> {
  const { DownloadHTTPError, DownloadLengthMismatchError } = await import('tuf-js/dist/error.js');

  /** Ends with an error as soon as more bytes arrive than the file may have. */
  async function* read(address: string, most: number, onBytes?: (received: number) => void) {
    const reply = await feed.fetch(address);
    // The status tells the library that there is no newer list of keys, so it has to be this kind of error.
    if (!reply.ok || !reply.body) throw new DownloadHTTPError(`HTTP ${reply.status}`, reply.status);
    let received = 0;
    for await (const chunk of reply.body) {
      received += chunk.length;
      if (received > most) throw new DownloadLengthMismatchError('The file is longer than the feed says');
      onBytes?.(received);
      yield chunk;
    }
  }

  return {
    downloadBytes: (address, most) => buffer(read(address, most)),
    async downloadFile(address, length, use) {
      const part = join(folder, 'package.part');
      let shown = -1;
      const show = (received: number) => {
        const percent = Math.floor((100 * received) / length);
        if (percent > shown) onProgress(percent);
        shown = percent;
      };
      try {
        await pipeline(read(address, length, show), createWriteStream(part));
        return await use(part);
      } finally {
        await rm(part, { force: true });
      }
    },
  };
}
