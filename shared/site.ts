/**
 * What differs from one installation to the next. The build reads each value from the environment
 * variable `QUILLMARK_<NAME>` when it is set; the values here serve practice and tests.
 */
const defaults = {
  /** The ticket server, the automation platform and its files answer at this host. */
  PLATFORM_HOST: 'platform.tavinlab.example',
  /** The update feed: a folder of static files. */
  UPDATE_URL: 'https://downloads.tavinlab.example/updates/stable/',
  /** The page where people find the releases. */
  RELEASES_URL: 'https://github.com/tavinlab/tavin-dev-ops/releases',
  /** The screen that integration tests open when nobody names another. */
  TEST_TARGET_URL: 'https://pelorin-dev.run.tavinlab.example/',
  /** Where the pictures of ticket attachments may come from besides the platform. */
  ATTACHMENT_HOST: 'uploads.tavinlab.example',
  /** Session tokens of the ticket server start with these four characters. */
  TOKEN_PREFIX: 'tvc_',
  /** Goes into the sealing of what a phone gets at its pairing. The phone's app holds the same text. */
  PAIRING_LABEL: 'tavin-corvel-mobile-pairing-v1',
  /** The platform's account where its builds are shown. */
  CLOUDFLARE_DASHBOARD_URL: 'https://dash.tavinlab.example/practice',
  /** Tells whose Claude account this computer is logged in to. */
  CLAUDE_API_ORIGIN: 'https://api.anthropic.com',
  /** Where people sign in to Codex, and the name under which the console is registered there. */
  CODEX_OAUTH_ISSUER: 'https://auth.openai.com',
  CODEX_OAUTH_CLIENT_ID: 'app_PracticePracticePractice',
  /** The entry of Codex identity tokens that names the account. */
  CODEX_AUTH_CLAIM: 'https://api.openai.com/auth',
};

type Site = typeof defaults;

/** Put in by the build; absent in tests. */
declare const __SITE__: Partial<Site> | undefined;

export const site: Site = {
  ...defaults,
  ...(typeof __SITE__ === 'undefined' ? {} : __SITE__),
};
