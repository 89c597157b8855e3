import { createCache } from '#shared/lib/async';
import { Failure } from '#shared/lib/failure';
import type { z } from '#shared/lib/schema';
import { requestCloudflareSharedState, sharedStateProjectPath } from '../core';

/** Where the platform keeps a record about a project that runs there. */
export function platformRecordPath(projectKey: string | null, kind: string): string {
  if (!projectKey) throw new Failure('Cloudflare基盤に未登録のプロジェクトです');
  return sharedStateProjectPath(projectKey, kind, 'Cloudflare基盤のプロジェクト指定が不正です');
}

/** Several readers ask for the same record within minutes. Each login reads it once in `lifetime` milliseconds. */
export function createRecordCache<Schema extends z.ZodType>(lifetime: number, schema: Schema) {
  // By token and path, joined by a blank that neither has.
  const records = createCache(lifetime, (key: string) => {
    const [token = '', path = ''] = key.split(' ');
    return requestCloudflareSharedState(token, path, schema);
  });
  return (token: string, path: string, options?: { force?: boolean }) => records.get(`${token} ${path}`, options);
}
