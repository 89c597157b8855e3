/*
 * Answers requests to administer accounts: listing, adding, renaming and deleting people, and
 * setting their passwords, login IDs, roles and tokens. Rights are worked out afresh from the
 * project memberships in the shared world, starting from managedBy, the keys of the projects the
 * viewer administers. On it rest visibleTo and then personFor, ownedPersonFor and otherPersonFor,
 * each adding a stricter test to the one before. Handlers that change something go through these
 * or managedProject first, and changes or removals of an existing role go through setRole.
 */
import {
  addManagedUserInputSchema,
  DIRECTORY_PAGE_SIZE,
  issueManagedTokenInputSchema,
  type ManagedDirectory,
  type ManagedUser,
  managedRoleSchema,
  renameManagedUserInputSchema,
  resetPasswordInputSchema,
  setLoginIdInputSchema,
  systemRoleChangeSchema,
} from '#shared/accounts/userManagement';
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { newId } from './ids';
import { endSessions, issueToken, projectsOf, tokensOf, withBearer } from './login';
import { type Arrived, envelope, type MakeService, Refusal, readJson } from './service';
import type { Person, Project } from './world';

/**
 * The expiry is required here, and the person is left out because the path names them.
 */
const newTokenSchema = issueManagedTokenInputSchema.pick({ label: true }).extend({ expiresAt: z.iso.datetime() });

/** Who may manage whom: administrators of a project its members, system administrators everybody. */
export const userManagement: MakeService = (world) => {
  const managedBy = (viewer: Person) =>
    projectsOf(world, viewer).flatMap(({ project, role }) => (role === 'admin' ? [project.key] : []));

  const membershipsOf = (person: Person) =>
    [...world.projects.values()].flatMap(({ key, members }) => {
      const member = members.find(({ personId }) => personId === person.id);
      return member ? [{ projectKey: key, role: member.role }] : [];
    });

  // A password or login ID opens all of a person's projects, so the viewer must administer every
  // one. For somebody in A and B, an administrator of A alone may see them but not reset their
  // password. Without memberships the test is true, but visibleTo hides such people from viewers
  // who are not system administrators.
  const canManageCredentials = (viewer: Person, person: Person) =>
    viewer.isSystemAdmin ||
    (!person.isSystemAdmin && membershipsOf(person).every(({ projectKey }) => managedBy(viewer).includes(projectKey)));

  const managedUser = (viewer: Person, person: Person): ManagedUser => ({
    id: person.id,
    displayName: person.displayName,
    loginId: person.loginId,
    projects: membershipsOf(person),
    canManageCredentials: canManageCredentials(viewer, person),
    isSystemAdmin: person.isSystemAdmin,
  });

  /** Deleted people have no login ID: what they wrote keeps their names. */
  const visibleTo = (viewer: Person) => {
    const managed = managedBy(viewer);
    if (managed.length === 0) throw new Refusal(403, 'ユーザーを管理する権限がありません');
    // One shared project is enough to see a person, unlike the rule for credentials.
    const isVisible = (person: Person) =>
      viewer.isSystemAdmin || membershipsOf(person).some(({ projectKey }) => managed.includes(projectKey));
    return [...world.people.values()].filter((person) => person.loginId !== '' && isVisible(person));
  };

  // Searching only among visible people gives an unknown id and a hidden person the same 404.
  const personFor = (request: Arrived, viewer: Person) => {
    const person = visibleTo(viewer).find(({ id }) => id === request.param('userId'));
    if (!person) throw new Refusal(404, 'ユーザーが見つかりません');
    return person;
  };

  const ownedPersonFor = (request: Arrived, viewer: Person) => {
    const person = personFor(request, viewer);
    if (canManageCredentials(viewer, person)) return person;
    throw new Refusal(403, 'このユーザーの全参加プロジェクトで管理者権限が必要です');
  };

  // The finder can be swapped because ending a membership needs only sight of the person, while
  // the other callers need full rights over the credentials.
  const otherPersonFor = (request: Arrived, viewer: Person, find = ownedPersonFor) => {
    const person = find(request, viewer);
    // Compared by reference, so the viewer must be the very object held in the world's people.
    if (person === viewer) throw new Refusal(403, '自分自身には行えない操作です');
    return person;
  };

  const managedProject = (viewer: Person, key: string): Project => {
    // A key that does not exist and one the viewer does not administer get the same refusal.
    const project = managedBy(viewer).includes(key) ? world.projects.get(key) : undefined;
    if (!project) throw new Refusal(403, `${key} の管理者権限が必要です`);
    return project;
  };

  /** Null ends the membership. Somebody always stays who can manage the project. */
  const setRole = (project: Project, person: Person, role: 'admin' | 'member' | null) => {
    const others = project.members.filter(({ personId }) => personId !== person.id);
    // Counts administrators without this person, which covers both demotion and removal. With P as
    // administrator and Q as member, demoting P leaves only Q and is refused; once Q is promoted
    // it goes through.
    if (role !== 'admin' && !others.some((member) => member.role === 'admin')) {
      throw new Refusal(409, `${project.key} には管理者が1人以上必要です`);
    }
    const member = project.members.find(({ personId }) => personId === person.id);
    if (role === null) project.members = others;
    else if (member) member.role = role;
    else project.members.push({ personId: person.id, role });
  };

  const personWith = (loginId: string) => [...world.people.values()].find((person) => person.loginId === loginId);

  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: withBearer(world, {
      'GET /api/user-management/access': (_request, viewer) => {
        // A viewer who administers nothing gets allowed: false here, not the 403 that visibleTo
        // throws.
        const projects = managedBy(viewer);
        return { allowed: projects.length > 0, projects, isSystemAdmin: viewer.isSystemAdmin };
      },
      'GET /api/user-management/users': ({ query }, viewer): ManagedDirectory => {
        const search = (query.get('q') ?? '').trim().toLowerCase();
        // A missing offset becomes 0, the first page.
        const offset = Number(query.get('offset'));
        const found = visibleTo(viewer).filter(({ displayName, loginId }) =>
          `${displayName}\n${loginId}`.toLowerCase().includes(search),
        );
        // If a page held 20 and 45 people were found, offset 20 would end at 40 with more to come,
        // and offset 40 would end at 60 with none.
        const end = offset + DIRECTORY_PAGE_SIZE;
        return {
          viewerId: viewer.id,
          projects: managedBy(viewer),
          users: found.slice(offset, end).map((person) => managedUser(viewer, person)),
          hasMore: found.length > end,
          viewerIsSystemAdmin: viewer.isSystemAdmin,
        };
      },
      'POST /api/user-management/users': (request, viewer) => {
        const { displayName, loginId, projectKeys, role } = readJson(request, addManagedUserInputSchema);
        // All keys are tested before anything is stored, so one refused key leaves no half-added
        // person.
        const projects = projectKeys.map((key) => managedProject(viewer, key));
        // A login ID already in use brings the existing account into the projects, and its display
        // name stays as it was. A new account starts without a password.
        const person = personWith(loginId) ?? {
          id: newId(),
          displayName,
          loginId,
          password: null,
          mustChangePassword: false,
          isSystemAdmin: false,
          avatarVersion: null,
        };
        world.people.set(person.id, person);
        for (const { members } of projects) {
          // Somebody who is already a member keeps their present role, whatever role was sent.
          if (!members.some(({ personId }) => personId === person.id)) members.push({ personId: person.id, role });
        }
        return managedUser(viewer, person);
      },
      'PATCH /api/user-management/users/:userId': (request, viewer) => {
        const { displayName } = readJson(request, renameManagedUserInputSchema.omit({ userId: true }));
        ownedPersonFor(request, viewer).displayName = displayName;
        return { updated: true };
      },
      'DELETE /api/user-management/users/:userId': (request, viewer) => {
        const person = otherPersonFor(request, viewer);
        for (const { projectKey } of membershipsOf(person)) {
          setRole(world.projects.get(projectKey) as Project, person, null);
        }
        for (const token of world.tokens.values()) {
          // Tokens revoked earlier keep their first time.
          if (token.personId === person.id) token.revokedAt ??= world.now().toISOString();
        }
        // The record itself stays among the people, so tickets and comments can still look up the
        // name of their author.
        Object.assign(person, { loginId: '', password: null });
        return { updated: true };
      },
      'POST /api/user-management/users/:userId/password': (request, viewer) => {
        const { password } = readJson(request, resetPasswordInputSchema.omit({ userId: true }));
        const person = otherPersonFor(request, viewer);
        Object.assign(person, { password, mustChangePassword: true });
        endSessions(world, person);
        return { updated: true };
      },
      'POST /api/user-management/users/:userId/identity': (request, viewer) => {
        const { loginId } = readJson(request, setLoginIdInputSchema.omit({ userId: true }));
        const person = ownedPersonFor(request, viewer);
        const owner = personWith(loginId);
        // Sending the person's own present ID passes. Refusing anybody else's keeps login IDs
        // unique, which personWith relies on as it returns the first match.
        if (owner && owner !== person) throw new Refusal(409, 'このユーザーIDはほかの人が使っています');
        person.loginId = loginId;
        return { updated: true };
      },
      'PUT /api/user-management/users/:userId/system-role': (request, viewer) => {
        const { systemAdmin } = readJson(request, systemRoleChangeSchema.omit({ userId: true }));
        // Needed besides the test below, which also admits project administrators. As viewers
        // cannot change themselves, a system administrator always remains after this call.
        if (!viewer.isSystemAdmin) throw new Refusal(403, 'システム権限はシステム管理者だけが変更できます');
        otherPersonFor(request, viewer).isSystemAdmin = systemAdmin;
        return { updated: true };
      },
      'PUT /api/user-management/users/:userId/memberships/:key': (request, viewer) => {
        const { role } = readJson(request, z.strictObject({ role: managedRoleSchema }));
        // Must come before the person is looked up, because that lookup is not limited to people
        // the viewer can see. An unknown id falls through to personFor, which answers 404.
        const project = managedProject(viewer, request.param('key'));
        // Who joins need not have been in sight before.
        const person = world.people.get(request.param('userId')) ?? personFor(request, viewer);
        setRole(project, person, role);
        return { updated: true };
      },
      'DELETE /api/user-management/users/:userId/memberships/:key': (request, viewer) => {
        setRole(managedProject(viewer, request.param('key')), otherPersonFor(request, viewer, personFor), null);
        return { updated: true };
      },
      'GET /api/user-management/users/:userId/tokens': (request, viewer, current) =>
        tokensOf(world, ownedPersonFor(request, viewer), current, request.query.get('before')),
      'POST /api/user-management/users/:userId/tokens': (request, viewer) => {
        const input = readJson(request, newTokenSchema);
        // Kind and owner come after the input, so the body cannot decide them.
        return issueToken(world, { ...input, kind: 'personal', personId: ownedPersonFor(request, viewer).id });
      },
      'DELETE /api/user-management/users/:userId/tokens/:tokenId': (request, viewer) => {
        const { id } = ownedPersonFor(request, viewer);
        // The map is keyed by the token's text, so an id needs a scan. The owner must match too,
        // or rights over one person would reach another's tokens.
        const token = [...world.tokens.values()].find(
          (entry) => entry.id === request.param('tokenId') && entry.personId === id,
        );
        if (!token) throw new Refusal(404, 'トークンが見つかりません');
        token.revokedAt ??= world.now().toISOString();
        return { id: token.id, revoked: true };
      },
    }),
  };
};
