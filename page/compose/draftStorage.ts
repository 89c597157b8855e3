import { readStorage, writeStorage } from '../shell';

/*
 * Page storage reaches the disk seconds after it was written, after long typing up to a minute. A console that is
 * killed together with its browser would lose what was typed last. So the last words go to a database as well,
 * which writes at once, and the next start puts them back in their place.
 */

const STORE = 'texts';

const done = <Result>(request: IDBRequest<Result>) =>
  new Promise<Result>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

async function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open('last-words', 1);
  request.onupgradeneeded = () => request.result.createObjectStore(STORE);
  return done(request);
}

const database = openDatabase();
const lastWords = async () => (await database).transaction(STORE, 'readwrite').objectStore(STORE);

/** Keeps what somebody is typing, also when the console is killed in the next moment. Null forgets it. */
export function writeDraft(key: string, value: string | null): void {
  writeStorage(key, value);
  lastWords()
    .then((words) => done(words.put(value, key)))
    .catch(() => {
      // Page storage has the text all the same.
    });
}

/** Runs when the page starts, long before the board has arrived without which nobody writes to a ticket. */
async function recover(): Promise<void> {
  const words = await lastWords();
  const [keys, values] = await Promise.all([done(words.getAllKeys()), done(words.getAll())]);
  keys.forEach((key, index) => {
    const value: string | null = values[index];
    if (readStorage(String(key)) === value) words.delete(key);
    else writeStorage(String(key), value);
  });
}
/** Ends when page storage has everything again. Who reads it as the page starts looks again then. */
export const draftsRecovered = recover().catch(() => {});
