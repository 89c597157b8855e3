/*
 * Serves fixed release notes under the update URL, as bare JSON without the shared envelope.
 */
import { site } from '#shared/site';
import { json, type MakeService, Reply } from './service';

const feed = new URL(site.UPDATE_URL);

const NOTES = `## 新しくなったこと

- ボードの更新が速くなりました。変わったチケットだけを読み込みます。
- チケットの下書きをプロジェクトごとに保存します。

## 直したこと

- 長いラベル名がカードからはみ出すことがありました。`;

/** The update feed: a folder of static files. */
export const updates: MakeService = () => ({
  host: feed.host,
  form: { answer: (data) => json(200, data), refuse: (status, text) => new Reply(status, text) },
  routes: {
    // The file name is joined straight to the path, which must therefore end in a slash.
    [`GET ${feed.pathname}release-notes.json`]: () => ({ version: '1.0.0', notes: NOTES }),
  },
});
