/*
 * Tells the console which projects the viewer administers, worked out anew from the viewer's roles
 * at each request.
 */
import type { userManagementAccessSchema } from '#shared/accounts/access';
import type { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { projectsOf, withBearer } from './login';
import { envelope, type MakeService } from './service';

/** Who may manage whom: administrators of a project its members, system administrators everybody. */
export const people: MakeService = (world) => ({
  host: site.PLATFORM_HOST,
  form: envelope,
  routes: withBearer(world, {
    'GET /api/user-management/access': (_request, viewer): z.input<typeof userManagementAccessSchema> => {
      // Without an admin role the list is empty and `allowed` is false. That is an ordinary
      // answer, not a refusal, and `isSystemAdmin` is reported beside it without changing either.
      const managed = projectsOf(world, viewer).filter(({ role }) => role === 'admin');
      return {
        allowed: managed.length > 0,
        projects: managed.map(({ project }) => project.key),
        isSystemAdmin: viewer.isSystemAdmin,
      };
    },
  }),
});
