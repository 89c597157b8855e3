import type { ServerResponse } from 'node:http';
import { finished } from 'node:stream/promises';

const ESCAPES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};
const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (letter) => ESCAPES[letter] ?? letter);

const resultPage = (title: string, message: string) => `<!doctype html>
<html lang="ja">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<meta name="color-scheme" content="light dark">
<title>${escapeHtml(title)}</title>
<style>
  body { display: grid; align-content: center; justify-items: center; min-height: 90vh; margin: 0 24px; font: 14px/1.75 system-ui, sans-serif; }
  h1 { font-size: 20px; }
  p { max-width: 36em; margin: 0; overflow-wrap: anywhere; }
</style>
<h1>${escapeHtml(title)}</h1>
<p>${escapeHtml(message)}</p>
</html>
`;

/** Answers the browser in which people sign in. Resolves when it has the page, or has gone. */
export async function respondHtml(
  response: ServerResponse,
  status: number,
  title: string,
  message: string,
): Promise<void> {
  response.writeHead(status, {
    'content-type': 'text/html; charset=utf-8',
    'cache-control': 'no-store',
    connection: 'close',
    'x-content-type-options': 'nosniff',
    'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; base-uri 'none'; frame-ancestors 'none'",
  });
  response.end(resultPage(title, message));
  await finished(response).catch(() => {});
}
