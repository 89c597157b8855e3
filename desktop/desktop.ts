/**
 * What the console asks of a desktop. Everything outside this folder knows only these interfaces,
 * so another desktop facility can take the place of the one in `index.ts`.
 */

export interface Desktop {
  readonly app: App;
  readonly windows: Windows;
  readonly menu: ApplicationMenu;
  readonly notifications: Notifications;
  readonly clipboard: Clipboard;
  readonly dialogs: Dialogs;
  readonly secrets: Secrets;
  readonly pictures: Pictures;
  readonly links: Links;
  readonly updates: Updates;
}

/** The running program: who it is, where its files lie, how it ends. */
export interface App {
  /** The package's own name; the default data folder carries it. */
  readonly name: string;
  readonly version: string;
  /** False in a run from the repository. */
  readonly packaged: boolean;
  /** Where the program itself lies: the repository, or the installed version. Its built page is in `build/page`. */
  readonly folder: string;
  /** The per-user data folder. All files of the console lie in it. Not created here. */
  dataFolder(): string;
  /** The path of a file that ships with the console, such as `icon.png`. */
  resource(name: string): string;
  /**
   * Takes the lock of the data folder. False when another console holds it: that one has then been
   * handed this start's command line and calls its own `onSecondStart`.
   */
  requestSingleInstance(onSecondStart: (commandLine: string[]) => void): Promise<boolean>;
  /** Called when the user asks for the console in the macOS dock. Where there is no dock, that is a second start. */
  onActivate(listener: () => void): void;
  onAllWindowsClosed(listener: () => void): void;
  /** Work that quitting waits for. A second quit request during that time does not wait again. */
  beforeQuit(work: () => Promise<void> | void): void;
  quit(): void;
  /** Ends this process with code 0, without the work before quitting, and starts the console anew. */
  relaunch(): void;
}

export interface Windows {
  /** True where there is no display: the page runs all the same, but nobody sees it. */
  readonly headless: boolean;
  /** The open windows, oldest first. */
  all(): Window[];
  /** Puts the window on its way before the caller can answer its page; resolves once it is. `open` completes it. */
  prepare(look: WindowLook): Promise<void>;
  /** Opens the window, or fails when one is open already. */
  open(options: WindowOptions): Promise<Window>;
}

/** What the window is before it shows its page. */
export interface WindowLook {
  title: string;
  width: number;
  height: number;
  minWidth: number;
  minHeight: number;
  /** The colour shown before the page paints, as "#071420", and whether light or dark controls go with it. */
  background: string;
  scheme: 'light' | 'dark';
  /** Addresses for which `fileRequest` is asked, as prefixes. The page reaches nothing else outside its own origin. */
  filePrefixes: string[];
}

export interface WindowOptions extends WindowLook {
  icon: string;
  /** The folder of the built page, or the address of a development server. */
  page: { folder: string } | { address: string };
  /** A request of the page over the bridge. A rejection fails the call in the page with its message. */
  onRequest(channel: string, argument: unknown, window: Window): Promise<unknown>;
  /** A mouse side button or a horizontal swipe. */
  onCommand(command: 'back' | 'forward', window: Window): void;
  /** The page asked for an address outside its own origin: a link, a script, a new window. */
  onOpenAddress(address: string, window: Window): void;
  /**
   * How requests of the page to an address outside its own origin go out: null leaves the request as it is.
   * The page sees neither the headers nor the address that is really asked.
   */
  fileRequest(address: string): Promise<{ address: string; headers: Record<string, string> } | null>;
}

export interface Window {
  readonly closed: boolean;
  /** Pushes a message to the page. Dropped when the window has closed. */
  send(channel: string, payload?: unknown): void;
  /** Restores, shows and focuses the window. */
  focus(): Promise<void>;
  /**
   * Downloads a platform file with the window's own rights into the user's download folder. Resolves when the
   * download has begun, fails when the platform refuses it.
   */
  download(address: string): Promise<void>;
  /** Empties page storage and everything else that the page keeps. */
  clearStorage(): Promise<void>;
  /** The page as it looks now, as a PNG. */
  picture(): Promise<Uint8Array>;
  /** Resolves when everything that the page keeps is stored. */
  close(): Promise<void>;
}

/** The standard behaviours a menu item can have; each brings its usual keyboard shortcut. */
export type MenuRole =
  | 'about'
  | 'hide'
  | 'hideOthers'
  | 'unhide'
  | 'quit'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'selectAll'
  | 'reload'
  | 'toggleDevTools'
  | 'resetZoom'
  | 'zoomIn'
  | 'zoomOut'
  | 'togglefullscreen'
  | 'minimize'
  | 'zoom'
  | 'close'
  | 'front';

export type MenuItem = 'separator' | { label: string; role: MenuRole } | { label: string; run: () => void };
export interface MenuSection {
  label: string;
  items: MenuItem[];
}

export interface ApplicationMenu {
  set(applicationName: string, sections: MenuSection[]): void;
}

export interface Notifications {
  readonly supported: boolean;
  /**
   * Shows a notification with sound. Resolves when the system reports it shown, rejects with the
   * system's own text when it refuses; may stay pending when the system says neither.
   */
  show(notification: { title: string; body: string; icon: string; onClick: () => void }): Promise<void>;
}

export interface Clipboard {
  writeText(text: string): Promise<void>;
}

export interface FileFilter {
  name: string;
  /** Without the dot. */
  extensions: string[];
}

/** Each answers the chosen path, or null when the user cancelled. */
export interface Dialogs {
  openFile(options: {
    title: string;
    filters?: FileFilter[];
    showHidden?: boolean;
    folder?: string;
  }): Promise<string | null>;
  saveFile(options: { title: string; proposedName: string; filters?: FileFilter[] }): Promise<string | null>;
  chooseFolder(options: { title: string; folder?: string }): Promise<string | null>;
}

/** Text encryption with a key that only the system's keychain holds. */
export interface Secrets {
  available(): Promise<boolean>;
  encrypt(text: string): Promise<Uint8Array>;
  /** Fails when the bytes were not made by this user's keychain. */
  decrypt(bytes: Uint8Array): Promise<string>;
}

export interface Pictures {
  /** The size of a PNG or JPEG, or null when it cannot be decoded. */
  size(bytes: Uint8Array): Promise<{ width: number; height: number } | null>;
  /** Cuts the given square and scales it, with the best resampling, to a PNG of `side` pixels. */
  square(bytes: Uint8Array, cut: { left: number; top: number; side: number }, side: number): Promise<Uint8Array>;
}

export interface Links {
  /** Hands an address to the system's own handler. Refuses everything but https, http and mailto. */
  openOutside(address: string): Promise<void>;
  /** Makes this console the system's handler of a URL scheme. */
  registerScheme(scheme: string): Promise<void>;
  /** Addresses of the registered scheme that the system hands over while the console runs (macOS). */
  onOpenAddress(listener: (address: string) => void): void;
}

export type UpdateEvent =
  | { kind: 'checking' }
  | { kind: 'available'; version: string }
  | { kind: 'none' }
  | { kind: 'progress'; percent: number }
  | { kind: 'downloaded'; version: string }
  | { kind: 'error'; message: string };

/** Where updates come from: the folder of signed static files, and how to ask for one of them. */
export interface UpdateFeed {
  address: string;
  fetch(address: string): Promise<{ ok: boolean; status: number; body: AsyncIterable<Uint8Array> | null }>;
}

/**
 * Updates from a feed of signed static files. A found update is downloaded by itself and put beside the
 * running version; the next start of the console uses it.
 */
export interface Updates {
  configure(feed: UpdateFeed, onEvent: (event: UpdateEvent) => void): void;
  /** Resolves once the check has completed, whether or not an update was found. A failed one is an event too. */
  check(): Promise<void>;
  /** Quits in order and starts the console anew, with the update if one is ready. */
  quitAndInstall(): void;
}
