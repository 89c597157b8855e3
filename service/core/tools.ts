import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { createCache } from '#shared/lib/async';

/** A login shell knows the search path that people set up for their tools; a desktop program does not. */
const LOGIN_SHELL = process.platform === 'darwin' ? '/bin/zsh' : '/bin/sh';

/** Where a command-line tool lies, or null. Looked for again after it was not found: people install what they miss. */
const installedTools = createCache(
  (path: string | null) => (path === null ? 0 : Number.POSITIVE_INFINITY),
  async (name: string) => {
    const printed = await new Promise<string>((resolve, reject) => {
      execFile(LOGIN_SHELL, ['-lc', `command -v ${name}`], (error, output) =>
        // A shell that ran and found nothing has no error to tell.
        typeof error?.code === 'string' ? reject(error) : resolve(output),
      );
    });
    // Profiles may print things of their own before.
    const path = printed.trim().split('\n').at(-1) ?? '';
    return path.startsWith('/') ? path : null;
  },
);

export const findInstalledTool = (name: 'claude' | 'gcloud'): Promise<string | null> => installedTools.get(name);

/**
 * Some tools speak with outside services by themselves, in the name of whoever is logged in to them. In practice
 * mode a stand-in takes the place of such a tool, or nothing does, so that nothing real is asked. Outside it this
 * is null.
 */
export function practiceTool(name: string): string | null {
  if (!process.env.QUILLMARK_PRACTICE) return null;
  return join(process.env.QUILLMARK_PRACTICE_TOOLS || '/nowhere', name);
}
