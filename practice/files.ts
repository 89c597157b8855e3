/*
 * Serves files for two hosts, one behind a login and one open. An upload passes the access and
 * size checks and is then kept in memory as a finished reply under a new path, and a GET of that
 * path hands the same reply back. For a path that was never uploaded, a name ending in .png gets a
 * picture made from a seed of the path, and any other name is refused with 404.
 */
import { MAX_UPLOAD_BYTES } from '#shared/board/issue';
import { PLATFORM_ORIGIN } from '#shared/core/platform';
import { site } from '#shared/site';
import { newId } from './ids';
import { withBearer } from './login';
import { screenshot, seedOf } from './pictures';
import { envelope, type MakeService, Refusal, Reply } from './service';
import { projectFor } from './tickets';

const ENDINGS: Readonly<Record<string, string>> = {
  'image/png': '.png',
  'image/jpeg': '.jpg',
  'image/gif': '.gif',
  'application/pdf': '.pdf',
  'text/plain': '.txt',
  'text/csv': '.csv',
};

/** The files that ticket texts point to. The pictures of the sample texts are drawn on demand. */
export const files: MakeService = (world) => {
  const uploads = new Map<string, Reply>();

  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBearer(world, {
      'POST /api/projects/:key/uploads': (request, viewer) => {
        const { key } = projectFor(world, viewer, request.param('key'));
        const type = request.headers['content-type'] ?? 'application/octet-stream';
        if (request.body.length === 0) throw new Refusal(400, 'ファイルが空です');
        if (request.body.length > MAX_UPLOAD_BYTES) throw new Refusal(413, 'ファイルは10MB以内にしてください');
        // The ending comes from the declared type, not from the bytes: image/png gives
        // `/files/KEY/<id>.png`, while a type missing from ENDINGS gives a path without an ending.
        const path = `/files/${key}/${newId()}${ENDINGS[type] ?? ''}`;
        uploads.set(path, new Reply(200, request.body, { 'content-type': type }));
        return { url: `${PLATFORM_ORIGIN}${path}` };
      },
      'GET /files/:key/:name': async (request, viewer) => {
        projectFor(world, viewer, request.param('key'));
        const upload = uploads.get(request.path);
        // Uploads come before the .png rule, because an uploaded PNG has that ending too and would
        // otherwise be answered with a drawn picture.
        if (upload) return upload;
        if (!request.path.endsWith('.png')) throw new Refusal(404, 'ファイルが見つかりません');
        return new Reply(200, await screenshot(seedOf(request.path)), { 'content-type': 'image/png' });
      },
    }),
  };
};

/** Pictures of older tickets lie at a host of their own, which asks for no login. */
export const attachments: MakeService = () => ({
  host: site.ATTACHMENT_HOST,
  form: { answer: (data) => new Reply(200, String(data)), refuse: (status, text) => new Reply(status, text) },
  routes: {
    'GET /:path*': async ({ path }) => {
      if (!path.endsWith('.png')) throw new Refusal(404, 'Not Found');
      return new Reply(200, await screenshot(seedOf(path)), { 'content-type': 'image/png' });
    },
  },
});
