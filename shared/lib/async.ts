/** Work that must not interleave: each piece starts when the one before has ended, well or badly. */
export function createChain() {
  let last: Promise<unknown> = Promise.resolve();
  return function inOrder<T>(work: () => Promise<T>): Promise<T> {
    const result = last.then(work, work);
    last = result.catch(() => {});
    return result;
  };
}

/**
 * Drops late replies. `begin` starts a request and gives the test whether it is still the newest one;
 * `invalidate` makes every running request late.
 */
export function createLatest() {
  let generation = 0;
  return {
    begin(): () => boolean {
      generation += 1;
      const mine = generation;
      return () => mine === generation;
    },
    invalidate(): void {
      generation += 1;
    },
  };
}

/**
 * Background work that comes round again and again: a pass that would overlap another one is left out. After
 * `abandon` a new pass may start at once, and the one under way learns that whatever it still receives is late.
 */
export function createPasses() {
  let underway: object | null = null;
  return {
    async run(pass: (isCurrent: () => boolean) => Promise<void>): Promise<void> {
      if (underway) return;
      const mine = {};
      underway = mine;
      await pass(() => underway === mine).finally(() => {
        if (underway === mine) underway = null;
      });
    },
    abandon(): void {
      underway = null;
    },
  };
}

/**
 * Keeps what `load` gave for `lifetime` milliseconds a key, which may depend on the value; callers who ask
 * meanwhile share one request.
 */
export function createCache<Key, Value>(
  lifetime: number | ((value: Value) => number),
  load: (key: Key) => Promise<Value>,
  now = Date.now,
) {
  const kept = new Map<Key, { value: Value; until: number }>();
  const underway = new Map<Key, Promise<Value>>();
  return {
    get(key: Key, options: { force?: boolean } = {}): Promise<Value> {
      const known = kept.get(key);
      if (known && known.until > now() && !options.force) return Promise.resolve(known.value);
      const running = underway.get(key);
      if (running) return running;
      const request = load(key)
        .then((value) => {
          kept.set(key, { value, until: now() + (typeof lifetime === 'number' ? lifetime : lifetime(value)) });
          return value;
        })
        .finally(() => underway.delete(key));
      underway.set(key, request);
      return request;
    },
    clear(): void {
      kept.clear();
    },
  };
}

/** Works on all items, on so many at a time, and gives the results in the order of the items. */
export async function mapWithConcurrency<Item, Result>(
  items: readonly Item[],
  limit: number,
  work: (item: Item) => Promise<Result>,
): Promise<Result[]> {
  const results: Result[] = [];
  const queue = items.entries();
  const takeNext = async () => {
    for (const [index, item] of queue) results[index] = await work(item);
  };
  await Promise.all(Array.from({ length: limit }, takeNext));
  return results;
}
