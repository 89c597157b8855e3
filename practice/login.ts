/*
 * Keeps accounts, sessions and access tokens, and guards the routes of the other services. All
 * tokens lie in world.tokens under their text, sessions among them, told apart by a label of null.
 * A guarded request has its token read from the header, looked up and checked for expiry and
 * revocation, and its handler then receives the person and the token. A session text that the map
 * does not know can be restored, because it carries its owner's id and a digest. Sample tokens and
 * paired phones are stored when the login service is made.
 */
import { createHash, randomBytes } from 'node:crypto';
import { changePasswordInputSchema, loginInputSchema } from '#shared/accounts/login';
import type { ApiMe, ApiProject } from '#shared/board/wire';
import { z } from '#shared/lib/schema';
import { site } from '#shared/site';
import { newId, stableId } from './ids';
import { samplePeople } from './samplePeople';
import { type Arrived, envelope, type MakeService, Refusal, type Routes, readJson } from './service';
import type { AccessToken, Person, World } from './world';

export interface SampleLogin {
  loginId: string;
  password: string;
  note: string;
  /** A personal access token of the same account, valid from the start. */
  token: string;
}

const NOTES: Readonly<Record<string, string>> = {
  sagiri: 'ふだんの利用者',
  asahi: '最初のログインで新しいパスワードを決める',
  kuroda: 'システム管理者',
};

/** What a newcomer or a test may sign in with. */
export const sampleLogins: readonly SampleLogin[] = samplePeople.flatMap(({ loginId, password }) =>
  password ? [{ loginId, password, note: NOTES[loginId] ?? '', token: tokenText(digest(`token ${loginId}`)) }] : [],
);

/** What the console of the first of them has saved once its first steps are done. */
export const usualSettings = {
  version: 1,
  userName: '佐倉さぎり',
  themeId: 'light',
  onboardingCompleted: true,
} as const;

const DAY_MS = 86_400_000;
const SESSION_DAYS = 30;
const TOKENS_PER_PAGE = 200;

/**
 * Hashes the parts as one run of bytes, so the digest of two parts equals that of both joined.
 * ownerOfSession depends on this when it hashes 22 bytes in one piece.
 */
function digest(...parts: (string | Buffer)[]): Buffer {
  const hash = createHash('sha256');
  for (const part of parts) hash.update(part);
  return hash.digest();
}

/**
 * This function and digest must stay function declarations: sampleLogins calls them while the
 * module loads, further up, where a constant would not be ready yet.
 */
function tokenText(bytes: Buffer): string {
  return `${site.TOKEN_PREFIX}${bytes.toString('base64url')}`;
}

/**
 * A session's text names its owner, so that people stay signed in when the practice server starts anew
 * and has forgotten the session itself.
 */
function sessionText(personId: string): string {
  // Without its hyphens an id has 32 hex digits, which makes 16 bytes. With 6 random bytes and 10
  // of the digest the session comes to 32 bytes.
  const owner = Buffer.from(personId.replaceAll('-', ''), 'hex');
  // Makes two sessions of the same person differ, so that each has its own entry in the map.
  const once = randomBytes(6);
  return tokenText(Buffer.concat([owner, once, digest(owner, once).subarray(0, 10)]));
}

function ownerOfSession(world: World, text: string): Person | undefined {
  const bytes = Buffer.from(text.slice(site.TOKEN_PREFIX.length), 'base64url');
  // The length is tested first. Other tokens can also have 32 bytes, so it is the digest of the
  // first 22, compared with the last 10, that marks a session.
  const isGenuine = bytes.length === 32 && digest(bytes.subarray(0, 22)).subarray(0, 10).equals(bytes.subarray(22));
  const owner = bytes.subarray(0, 16).toString('hex');
  return isGenuine ? [...world.people.values()].find(({ id }) => id.replaceAll('-', '') === owner) : undefined;
}

type NewToken = Pick<AccessToken, 'personId' | 'kind' | 'label'> & Partial<AccessToken>;

/**
 * Without days the token does not expire. Since the given fields are spread last, a caller can
 * override the defaults, as keepPhones does with its dates.
 */
function keepToken(world: World, token: NewToken & Pick<AccessToken, 'token'>, days?: number) {
  const now = world.now();
  const kept: AccessToken = {
    id: newId(),
    createdAt: now.toISOString(),
    lastUsedAt: null,
    expiresAt: days ? new Date(now.getTime() + days * DAY_MS).toISOString() : null,
    revokedAt: null,
    ...token,
  };
  // Storing a text that is already there replaces its entry.
  world.tokens.set(kept.token, kept);
  return kept;
}

/**
 * Makes a new text unless one is given; tokenOf passes the text it received in order to restore a
 * session, which then gets a new id and another 30 days.
 */
const keepSession = (world: World, personId: string, token = sessionText(personId)) =>
  keepToken(world, { token, personId, kind: 'personal', label: null }, SESSION_DAYS);

/** The phones that the usual user has paired already. */
function keepPhones(world: World): void {
  // Must be formed just as in the login service, from `person` and the login id, or the phones
  // would belong to nobody.
  const personId = stableId('person sagiri');
  const daysAgo = (days: number) => new Date(world.now().getTime() - days * DAY_MS).toISOString();
  // Days since pairing and since the last use: 0.1 days is 2.4 hours. The older phone comes first
  // because tokensOf takes the reverse of the order of storing.
  for (const [paired, used] of [
    [41, 0.1],
    [12, 3],
  ] as const) {
    const createdAt = daysAgo(paired);
    const label = `mobile:${createdAt.slice(0, 10)} 佐倉さぎり`;
    issueToken(world, { personId, kind: 'mobile', label, createdAt, lastUsedAt: daysAgo(used) });
  }
}

/** Makes a token. Its text is never told again. */
export function issueToken(world: World, token: NewToken) {
  // Drops three fields from the answer and keeps the text of the token, which tokensOf leaves out
  // of its lists.
  const { personId, lastUsedAt, revokedAt, ...issued } = keepToken(world, {
    token: tokenText(randomBytes(32)),
    ...token,
  });
  return issued;
}

/** A person's tokens without their texts, newest first. */
export function tokensOf(world: World, owner: Person, current: AccessToken, before: string | null) {
  const own = [...world.tokens.values()].filter(({ personId }) => personId === owner.id).reverse();
  // Starts after the token named by the cursor. For null or an unknown id findIndex gives -1, and
  // adding 1 leads to the first page.
  const start = own.findIndex(({ id }) => id === before) + 1;
  const page = own.slice(start, start + TOKENS_PER_PAGE);
  // With 450 tokens the pages hold 200, 200 and 50. The first two give the id of their last token
  // as cursor; on the third 450 is not greater than 400 + 50, so the cursor is null.
  return {
    tokens: page.map(({ token, personId, ...listed }) => ({ ...listed, current: token === current.token })),
    nextCursor: own.length > start + page.length ? (page.at(-1)?.id ?? null) : null,
  };
}

/** Of a person's tokens, only sessions have no label. */
export function endSessions(world: World, person: Person): void {
  for (const token of world.tokens.values()) {
    // Tokens with a label go on working after a change of password. A session revoked earlier
    // keeps its first time of revocation.
    if (token.personId === person.id && token.label === null) token.revokedAt ??= world.now().toISOString();
  }
}

/** The token of a request, if it is known, unexpired and not revoked. */
function tokenOf(world: World, text: string): AccessToken {
  // Only a text missing from the map is tried as a session. A revoked session is still in the map,
  // so it is refused below and not restored.
  const owner = world.tokens.has(text) ? undefined : ownerOfSession(world, text);
  const token = owner ? keepSession(world, owner.id, text) : world.tokens.get(text);
  const now = world.now();
  // The end must lie after now, so a token that expires at this very moment is already refused.
  const isUsable = token && !token.revokedAt && (!token.expiresAt || new Date(token.expiresAt) > now);
  if (!isUsable || !world.people.has(token.personId)) throw new Refusal(401, 'ログインしてください');
  // Set after the checks, so a refused request does not count as a use.
  token.lastUsedAt = now.toISOString();
  return token;
}

export type ViewerHandler = (request: Arrived, viewer: Person, token: AccessToken) => unknown;

/** Routes of the ticket server, which takes the token as a bearer authorisation. */
export const withBearer = (world: World, routes: Record<string, ViewerHandler>) =>
  guarded(world, routes, (header) => header.match(/^Bearer (\S+)$/)?.[1] ?? '');

/** Routes of the platform's other services, which take the bare token. */
export const withBareToken = (world: World, routes: Record<string, ViewerHandler>) =>
  guarded(world, routes, (header) => header);

/**
 * Turns each handler into one that resolves the token first. A refusal is thrown before the
 * handler runs, and tokenOf has already made sure that the person exists, which the cast relies
 * on.
 */
const guarded = (world: World, routes: Record<string, ViewerHandler>, read: (header: string) => string): Routes =>
  Object.fromEntries(
    Object.entries(routes).map(([key, handler]) => [
      key,
      (request: Arrived) => {
        const token = tokenOf(world, read(request.headers.authorization ?? ''));
        return handler(request, world.people.get(token.personId) as Person, token);
      },
    ]),
  );

/** The projects that somebody belongs to; a system administrator belongs to all. */
export const projectsOf = (world: World, viewer: Person) =>
  [...world.projects.values()].flatMap((project) => {
    // The administrator's role takes precedence over a membership, so a lesser role in one project
    // does not count. Without any role the project is left out.
    const role = viewer.isSystemAdmin ? 'admin' : project.members.find(({ personId }) => personId === viewer.id)?.role;
    return role ? [{ project, role }] : [];
  });

export const listProjects = (world: World, viewer: Person): ApiProject[] =>
  projectsOf(world, viewer).map(({ project: { key, prefix, name }, role }) => ({
    projectKey: key,
    role,
    prefix,
    name,
  }));

export const login: MakeService = (world) => {
  for (const { loginId, token } of sampleLogins) {
    // No number of days is given, so these tokens do not expire, and their label keeps endSessions
    // from revoking them.
    keepToken(world, { token, personId: stableId(`person ${loginId}`), kind: 'personal', label: '練習用' });
  }
  keepPhones(world);

  const personWith = (loginId: string) => [...world.people.values()].find((person) => person.loginId === loginId);

  const openSession = (person: Person) => {
    const { token, expiresAt } = keepSession(world, person.id);
    return {
      passwordChangeRequired: false,
      session: token,
      viewerName: person.displayName,
      loginId: person.loginId,
      expiresAt,
    };
  };

  const setPassword = (person: Person, password: string) => {
    // Throws before anything is changed. This holds for the first login too: the password handed
    // out cannot be chosen again.
    if (password === person.password) throw new Refusal(400, '今と違うパスワードを決めてください');
    person.password = password;
    person.mustChangePassword = false;
  };

  return {
    host: site.PLATFORM_HOST,
    form: envelope,
    routes: {
      'POST /api/auth/login': (request) => {
        const { loginId, password, newPassword } = readJson(request, loginInputSchema);
        const person = personWith(loginId);
        // An unknown login, an account without a password and a wrong password all get the same
        // answer.
        if (!person?.password || person.password !== password) {
          throw new Refusal(401, 'ユーザーIDまたはパスワードが違います');
        }
        if (person.mustChangePassword) {
          // No session is opened yet. The client has to send the login again, with the old and the
          // new password together.
          if (!newPassword) return { passwordChangeRequired: true };
          setPassword(person, newPassword);
        }
        return openSession(person);
      },
      ...withBearer(world, {
        'GET /api/auth/account': (_request, { loginId, displayName, password }) => ({
          loginId,
          displayName,
          hasPassword: password !== null,
        }),
        'POST /api/auth/password': (request, viewer) => {
          const input = readJson(request, changePasswordInputSchema);
          // Somebody who has no password yet can set one without naming a current one.
          if (viewer.password !== null && viewer.password !== input.currentPassword) {
            throw new Refusal(403, '現在のパスワードが違います');
          }
          const owner = input.loginId && personWith(input.loginId);
          // Comes before setPassword so that a taken login id leaves the password unchanged.
          // Sending one's own present id is allowed.
          if (owner && owner !== viewer) throw new Refusal(409, 'このユーザーIDはほかの人が使っています');
          setPassword(viewer, input.newPassword);
          viewer.loginId = input.loginId ?? viewer.loginId;
          // Must run before openSession, because it revokes every session of the person and would
          // end the new one as well.
          endSessions(world, viewer);
          return openSession(viewer);
        },
        'POST /api/auth/logout': (_request, _viewer, token) => {
          token.revokedAt = world.now().toISOString();
          return { loggedOut: true };
        },
        'GET /api/me': (_request, viewer): ApiMe => ({
          member: { id: viewer.id, displayName: viewer.displayName },
          projects: listProjects(world, viewer),
        }),
        'GET /api/tokens': ({ query }, viewer, current) => tokensOf(world, viewer, current, query.get('before')).tokens,
        'POST /api/tokens': (request, viewer) =>
          issueToken(world, { ...readJson(request, newTokenSchema), personId: viewer.id }),
        'DELETE /api/tokens/:id': (request, viewer, current) => {
          const id = request.param('id');
          // Searches among the viewer's own tokens, so the id of somebody else's gets the same 404
          // as an unknown one.
          const token = [...world.tokens.values()].find((entry) => entry.id === id && entry.personId === viewer.id);
          if (!token) throw new Refusal(404, 'トークンが見つかりません');
          if (token === current) throw new Refusal(400, '使用中のトークンは失効できません');
          // Revoking twice succeeds and keeps the first time. The entry stays in the map and so in
          // the list.
          token.revokedAt ??= world.now().toISOString();
          return { id, revoked: true };
        },
      }),
    },
  };
};

/**
 * Handlers read this constant when a request arrives, long after the module has loaded, so it can
 * stand below them. A label needs at least one character after trimming, and is thus never the
 * null that marks a session.
 */
const newTokenSchema = z.strictObject({
  kind: z.enum(['mobile', 'personal', 'service']),
  label: z.string().trim().min(1).max(80),
});
