/*
 * Plays the outside services that the AI tools sign in to. One service answers profile and usage
 * for a bearer token; the other two form an OAuth code flow with PKCE. The authorize route stores
 * a code in the module-level `codes`, and the token route takes it out again, so both must run in
 * the same process.
 */
import { createHash, randomBytes } from 'node:crypto';
import { site } from '#shared/site';
import { practiceClaudeProfile, practiceCodexAccount } from './sampleAccounts';
import { type Form, json, type MakeService, Refusal, Reply } from './service';

/** The services at which the AI tools' own accounts live. */
const plainForm: Form = {
  answer: (data) => json(200, data),
  refuse: (status, message) => json(status, { error: message }),
};

export const claudeAccounts: MakeService = () => {
  // Checks only that the header starts with "Bearer ", and then gives the same fixed answer to
  // each request.
  const withLogin = (answer: unknown) => (request: { headers: { authorization?: string } }) => {
    if (!request.headers.authorization?.startsWith('Bearer ')) throw new Refusal(401, 'unauthorized');
    return answer;
  };
  const limits = [{ group: 'weekly', percent: 12.4, resets_at: null, scope: { model: { display_name: 'Fable' } } }];
  return {
    host: new URL(site.CLAUDE_API_ORIGIN).host,
    form: plainForm,
    routes: {
      'GET /api/oauth/profile': withLogin(practiceClaudeProfile),
      'GET /api/oauth/usage': withLogin({ limits }),
    },
  };
};

/** The codes given out, each with the challenge and the address that it was asked for with. */
const codes = new Map<string, { challenge: string | null; redirectUri: string }>();

/** A real browser comes here, which can name no other host. Whoever comes is signed in at once. */
export const codexSignIn: MakeService = () => ({
  host: site.PLATFORM_HOST,
  form: plainForm,
  routes: {
    'GET /oauth/authorize': ({ query }) => {
      const code = randomBytes(12).toString('base64url');
      const redirectUri = query.get('redirect_uri') ?? '';
      // A missing address has become an empty text by now and fails here too, before a code is
      // stored.
      if (!redirectUri.startsWith('http://localhost:')) throw new Refusal(400, 'redirect_uri');
      codes.set(code, { challenge: query.get('code_challenge'), redirectUri });
      const answer = new URLSearchParams({ code, state: query.get('state') ?? '' });
      return new Reply(302, '', { location: `${redirectUri}?${answer}` });
    },
  },
});

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');

export const codexTokens: MakeService = () => ({
  host: new URL(site.CODEX_OAUTH_ISSUER).host,
  form: plainForm,
  routes: {
    'POST /oauth/token': ({ body }) => {
      const form = new URLSearchParams(body.toString('utf8'));
      const code = form.get('code') ?? '';
      const asked = codes.get(code);
      // Removed before the checks, so a code works once at most, and a failed attempt uses it up
      // as well.
      codes.delete(code);
      const challenge = createHash('sha256')
        .update(form.get('code_verifier') ?? '')
        .digest('base64url');
      // The hash of the verifier must equal the challenge from the authorize step. A code asked
      // for without a challenge holds null, which equals no digest, so it can't be exchanged.
      if (!asked || asked.challenge !== challenge || asked.redirectUri !== form.get('redirect_uri')) {
        throw new Refusal(400, 'invalid_grant');
      }
      const { email, accountId } = practiceCodexAccount;
      // readAccount in practice/accounts.ts takes the email from the top level of these claims.
      const claims = { email, [site.CODEX_AUTH_CLAIM]: { chatgpt_account_id: accountId } };
      return {
        id_token: `${encode({ alg: 'none' })}.${encode(claims)}.practice`,
        access_token: randomBytes(24).toString('base64url'),
        refresh_token: randomBytes(24).toString('base64url'),
      };
    },
  },
});
