/*
 * Answers the profile routes by changing the viewer's record in place and returning the same
 * reduced view of it. An uploaded picture goes into a map held by this service, and the person's
 * current version is the only key by which the file route finds it.
 */
import type { Profile } from '#shared/core/profile';
import { profileNameInputSchema } from '#shared/core/profile';
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { newId } from './ids';
import { withBearer } from './login';
import { portrait, seedOf } from './pictures';
import { envelope, type MakeService, Refusal, Reply, readJson } from './service';
import type { Person } from './world';

const AVATAR_MAX_BYTES = 300 * 1024;
/**
 * The fixed prefix guarantees a comma, which the upload handler relies on to find where the base64
 * text starts.
 */
const avatarSchema = z.strictObject({ imageDataUrl: z.string().startsWith('data:image/png;base64,') });

export const profile: MakeService = (world) => {
  /** The pictures that people chose, by version. The sample people's first ones are drawn on demand. */
  const chosen = new Map<string, Buffer>();
  const profileOf = ({ id, displayName, avatarVersion }: Person): Profile => ({
    memberId: id,
    displayName,
    avatarVersion,
  });

  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBearer(world, {
      'GET /api/profile': (_request, viewer) => profileOf(viewer),
      'PATCH /api/profile': (request, viewer) => {
        viewer.displayName = readJson(request, profileNameInputSchema).displayName;
        return profileOf(viewer);
      },
      'POST /api/profile/avatar': (request, viewer) => {
        const { imageDataUrl } = readJson(request, avatarSchema);
        const picture = Buffer.from(imageDataUrl.slice(imageDataUrl.indexOf(',') + 1), 'base64');
        // The limit counts decoded bytes: 307,200 of them take 409,600 base64 characters. Refusing
        // before the version changes keeps the previous picture in place.
        if (picture.length > AVATAR_MAX_BYTES) throw new Refusal(413, '画像が大きすぎます');
        // A fresh version gives the picture a new file name, so a copy cached for a day under the
        // old name is not reused.
        viewer.avatarVersion = newId();
        chosen.set(viewer.avatarVersion, picture);
        return profileOf(viewer);
      },
      'DELETE /api/profile/avatar': (_request, viewer) => {
        viewer.avatarVersion = null;
        return profileOf(viewer);
      },
      'GET /files/avatars/:memberId/:file': async (request) => {
        const person = world.people.get(request.param('memberId'));
        const version = request.param('file').replace(/\.png$/, '');
        // A null version equals no file name, so a removed picture is not found, and neither is a
        // replaced one.
        if (!person || person.avatarVersion !== version) throw new Refusal(404, '画像が見つかりません');
        const picture = chosen.get(version) ?? (await portrait(seedOf(person.id)));
        return new Reply(200, picture, { 'content-type': 'image/png', 'cache-control': 'private, max-age=86400' });
      },
    }),
  };
};
