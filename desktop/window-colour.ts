import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { WindowLook } from './desktop';
import { program } from './program';

export type WindowColour = Pick<WindowLook, 'background' | 'scheme'>;

/** The toolkit's own styles, to which ours adds. */
const STYLES = {
  'gtk-3.0': { light: 'Adwaita/gtk-contained.css', dark: 'Adwaita/gtk-contained-dark.css' },
  'gtk-4.0': { light: 'Default/Default-light.css', dark: 'Default/Default-dark.css' },
};

/**
 * On Linux a browser window has the colours of the desktop's GTK theme until its first page is drawn. This writes a
 * theme with the console's colour, and gives the environment in which the browser finds it.
 */
export async function writeWindowTheme(folder: string, { background, scheme }: WindowColour) {
  for (const [toolkit, styles] of Object.entries(STYLES)) {
    const theme = join(folder, 'themes', program.name, toolkit);
    await mkdir(theme, { recursive: true });
    const own = `.background, .view { background-color: ${background}; }`;
    await writeFile(
      join(theme, 'gtk.css'),
      `@import url("resource:///org/gtk/libgtk/theme/${styles[scheme]}");\n${own}\n`,
    );
  }
  const others = process.env.XDG_DATA_DIRS || '/usr/local/share:/usr/share';
  return { GTK_THEME: program.name, XDG_DATA_DIRS: `${folder}:${others}` };
}

/** A blank page in the window's colour, shown until the console's page takes its place. */
export const blankPage = (title: string, { background }: WindowColour) =>
  `data:text/html,${encodeURIComponent(`<html style="background:${background}"><title>${title}</title>`)}`;

/** What a page is drawn on, until its own background is known. */
export function colourParts(colour: string): { r: number; g: number; b: number } {
  const value = Number.parseInt(colour.slice(1), 16);
  return { r: value >> 16, g: (value >> 8) & 255, b: value & 255 };
}

/** Runs in the page before any script of its own: the document begins in the window's colour, whatever its own is. */
export function paintFirst({ background }: WindowColour): void {
  const style = new CSSStyleSheet();
  style.replaceSync(`:root { background: ${background}; }`);
  document.adoptedStyleSheets.push(style);
}
