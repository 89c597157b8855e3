/** The colours of a theme. The page draws with nothing but these and the fixed state colours. */
export interface ThemeTokens {
  /**
   * Has to agree with the colours below, since nothing derives one from the other: light themes
   * pair dark text with pale surfaces, dark themes the reverse.
   */
  scheme: 'light' | 'dark';
  /** The page's background. */
  bg: string;
  /** Window chrome, board columns, sunken areas. */
  bgDeep: string;
  /** Cards, panels, popovers. */
  surface: string;
  /** Panel headings, hovered and pressed controls. */
  surfaceRaised: string;
  /**
   * Not necessarily a faint line: `pop` gives it the same value as `text`, #242441.
   */
  border: string;
  /**
   * Has to stay readable on the page, on cards and on raised surfaces alike, so a change to any of
   * those backgrounds concerns this colour too.
   */
  text: string;
  /**
   * In each theme its lightness lies between that of `text` and that of `bg`, which makes it
   * recede in light and dark schemes alike.
   */
  textMuted: string;
  /**
   * `glow` repeats this colour as decimal channels: #2563eb becomes rgba(37, 99, 235, 0.2).
   * Nothing computes it, so a new accent needs a new glow and probably a look at `accentText`,
   * which is white on some accents and dark on others.
   */
  accent: string;
  /** Text and icons on the accent colour. */
  accentText: string;
  /** A translucent accent for glows and focus shadows. */
  glow: string;
}

/**
 * The wide shape against which the table is checked. `id` and `artwork` are plain strings here
 * because their narrow types are read from the table itself; using those types here would make the
 * definitions circular.
 */
interface ThemeEntry {
  /**
   * Must be unique, which the types do not check: a lookup returns the first match, so a second
   * theme with the same id would never be found. Settings hold this value, so renaming one calls
   * for an entry in LEGACY_THEME_MAP; without it the old id falls back to the first theme.
   */
  id: string;
  name: string;
  /** The name in Latin letters. */
  reading: string;
  description: string;
  /** The illustration that fills the page's background; design themes have one. */
  artwork?: string;
  /**
   * No token is optional, so a theme that lacks one fails to compile instead of silently borrowing
   * a colour from another.
   */
  tokens: ThemeTokens;
}

/** In the order in which every list shows them. */
const table = [
  {
    id: 'light',
    name: 'ライト',
    reading: 'Light',
    description: '白いカードと軽い影のクリーンなデザイン',
    tokens: {
      scheme: 'light',
      bg: '#f7f8fa',
      bgDeep: '#eceef1',
      surface: '#ffffff',
      surfaceRaised: '#ffffff',
      border: '#e3e6ea',
      text: '#1f2933',
      textMuted: '#6e7a87',
      accent: '#2563eb',
      accentText: '#ffffff',
      glow: 'rgba(37, 99, 235, 0.2)',
    },
  },
  {
    id: 'gray',
    name: 'グレー',
    reading: 'Gray',
    description: '方眼の背景と端正なフラットカード',
    tokens: {
      scheme: 'light',
      bg: '#f1f2f3',
      bgDeep: '#e7e8ea',
      surface: '#fafafa',
      surfaceRaised: '#ffffff',
      border: '#dcdee1',
      text: '#26282b',
      textMuted: '#73787f',
      accent: '#475569',
      accentText: '#ffffff',
      glow: 'rgba(71, 85, 105, 0.2)',
    },
  },
  {
    id: 'ivory',
    name: 'アイボリー',
    reading: 'Ivory',
    description: '紙の質感と重なりを感じるカード',
    tokens: {
      scheme: 'light',
      bg: '#faf7f2',
      bgDeep: '#f1ece2',
      surface: '#fffcf3',
      surfaceRaised: '#f7edd8',
      border: '#e7e0d2',
      text: '#3b342a',
      textMuted: '#8d8271',
      accent: '#b45309',
      accentText: '#ffffff',
      glow: 'rgba(180, 83, 9, 0.2)',
    },
  },
  {
    id: 'rose',
    name: 'ローズ',
    reading: 'Rose',
    description: '丸いカードとやわらかなローズの陰影',
    tokens: {
      scheme: 'light',
      bg: '#faf6f7',
      bgDeep: '#f3e9ec',
      surface: '#fff2f6',
      surfaceRaised: '#fce3ed',
      border: '#ecdce1',
      text: '#3a2b31',
      textMuted: '#92707c',
      accent: '#db2777',
      accentText: '#ffffff',
      glow: 'rgba(219, 39, 119, 0.2)',
    },
  },
  {
    id: 'mint',
    name: 'ミント',
    reading: 'Mint',
    description: 'ドットの背景と爽やかなミントの面',
    tokens: {
      scheme: 'light',
      bg: '#f4f9f6',
      bgDeep: '#e8f1ec',
      surface: '#effbf5',
      surfaceRaised: '#ddf4e8',
      border: '#d9e6de',
      text: '#22332b',
      textMuted: '#6b8377',
      accent: '#0d9488',
      accentText: '#ffffff',
      glow: 'rgba(13, 148, 136, 0.2)',
    },
  },
  {
    id: 'lavender',
    name: 'ラベンダー',
    reading: 'Lavender',
    description: '淡い紫のグラデーションと滑らかな面',
    tokens: {
      scheme: 'light',
      bg: '#f8f7fb',
      bgDeep: '#efecf6',
      surface: '#f5f0ff',
      surfaceRaised: '#eae1fa',
      border: '#e2ddee',
      text: '#322c3f',
      textMuted: '#7d7591',
      accent: '#7c3aed',
      accentText: '#ffffff',
      glow: 'rgba(124, 58, 237, 0.2)',
    },
  },
  {
    id: 'dark',
    name: 'ダーク',
    reading: 'Dark',
    description: '立体感のあるチャコールのカード',
    tokens: {
      scheme: 'dark',
      bg: '#1e2126',
      bgDeep: '#17191d',
      surface: '#26292f',
      surfaceRaised: '#2e3239',
      border: '#3a3f47',
      text: '#e6e8eb',
      textMuted: '#9aa1aa',
      accent: '#3b82f6',
      accentText: '#ffffff',
      glow: 'rgba(59, 130, 246, 0.3)',
    },
  },
  {
    id: 'midnight',
    name: 'ミッドナイト',
    reading: 'Midnight',
    description: '影を抑えた黒とシャープなカード',
    tokens: {
      scheme: 'dark',
      bg: '#0e0f12',
      bgDeep: '#090a0c',
      surface: '#17181c',
      surfaceRaised: '#1e2025',
      border: '#2a2d33',
      text: '#e7e8ec',
      textMuted: '#8b8f99',
      accent: '#6366f1',
      accentText: '#ffffff',
      glow: 'rgba(99, 102, 241, 0.3)',
    },
  },
  {
    id: 'slate',
    name: 'スレート',
    reading: 'Slate',
    description: '青い方眼と輪郭の整ったカード',
    tokens: {
      scheme: 'dark',
      bg: '#1c2431',
      bgDeep: '#151b25',
      surface: '#253044',
      surfaceRaised: '#2c3950',
      border: '#394761',
      text: '#e2e8f0',
      textMuted: '#8fa0b8',
      accent: '#38bdf8',
      accentText: '#082f49',
      glow: 'rgba(56, 189, 248, 0.3)',
    },
  },
  {
    id: 'ocean',
    name: 'オーシャン',
    reading: 'Ocean',
    description: '波紋の背景と光を帯びた深海のカード',
    tokens: {
      scheme: 'dark',
      bg: '#0b1622',
      bgDeep: '#071019',
      surface: '#122233',
      surfaceRaised: '#182c41',
      border: '#23405c',
      text: '#e6eef6',
      textMuted: '#8aa3b8',
      accent: '#22d3ee',
      accentText: '#083344',
      glow: 'rgba(34, 211, 238, 0.3)',
    },
  },
  {
    id: 'forest',
    name: 'フォレスト',
    reading: 'Forest',
    description: '木陰のような背景と深緑の柔らかな面',
    tokens: {
      scheme: 'dark',
      bg: '#14201a',
      bgDeep: '#0e1712',
      surface: '#1b2b23',
      surfaceRaised: '#22352c',
      border: '#2e463a',
      text: '#e4ede7',
      textMuted: '#8fa89a',
      accent: '#34d399',
      accentText: '#063f2c',
      glow: 'rgba(52, 211, 153, 0.3)',
    },
  },
  {
    id: 'mocha',
    name: 'モカ',
    reading: 'Mocha',
    description: '細い織り模様と温かなブラウンの面',
    tokens: {
      scheme: 'dark',
      bg: '#211a16',
      bgDeep: '#181210',
      surface: '#2a221d',
      surfaceRaised: '#332a24',
      border: '#443830',
      text: '#efe7e1',
      textMuted: '#a89486',
      accent: '#f59e0b',
      accentText: '#3f2703',
      glow: 'rgba(245, 158, 11, 0.3)',
    },
  },
  {
    id: 'pop',
    name: 'ポップ',
    reading: 'Pop',
    description: '切り絵コラージュ × ステッカー風カード',
    artwork: 'pop',
    tokens: {
      scheme: 'light',
      bg: '#fff5d6',
      bgDeep: '#ffe6a1',
      surface: '#fffdf5',
      surfaceRaised: '#fff0bf',
      border: '#242441',
      text: '#242441',
      textMuted: '#626078',
      accent: '#de3159',
      accentText: '#ffffff',
      glow: 'rgba(222, 49, 89, 0.2)',
    },
  },
  {
    id: 'editorial',
    name: 'エディトリアル',
    reading: 'Editorial',
    description: '紙と余白、セリフ体の端正なレイアウト',
    artwork: 'editorial',
    tokens: {
      scheme: 'light',
      bg: '#f3f1ec',
      bgDeep: '#e5e2da',
      surface: '#fffefa',
      surfaceRaised: '#f1eee7',
      border: '#bab7af',
      text: '#252623',
      textMuted: '#66665e',
      accent: '#bf3d2a',
      accentText: '#ffffff',
      glow: 'rgba(191, 61, 42, 0.2)',
    },
  },
  {
    id: 'bauhaus',
    name: 'バウハウス',
    reading: 'Bauhaus',
    description: '原色と幾何学、構築的なグラフィック',
    artwork: 'bauhaus',
    tokens: {
      scheme: 'light',
      bg: '#f6f0e1',
      bgDeep: '#e9dfc7',
      surface: '#fffaf0',
      surfaceRaised: '#ffe09c',
      border: '#233c87',
      text: '#172c56',
      textMuted: '#59657b',
      accent: '#244ab4',
      accentText: '#ffffff',
      glow: 'rgba(36, 74, 180, 0.2)',
    },
  },
  {
    id: 'clay',
    name: 'クレイ',
    reading: 'Clay',
    description: '柔らかな立体、丸い面とやさしい陰影',
    artwork: 'clay',
    tokens: {
      scheme: 'light',
      bg: '#e7edf1',
      bgDeep: '#d9e2e8',
      surface: '#f4f8fa',
      surfaceRaised: '#e5edf1',
      border: '#c4d2da',
      text: '#304552',
      textMuted: '#637885',
      accent: '#af5143',
      accentText: '#ffffff',
      glow: 'rgba(175, 81, 67, 0.2)',
    },
  },
  {
    id: 'noir',
    name: 'ノワール',
    reading: 'Noir',
    description: 'グラファイトとライム、静かな精密さ',
    artwork: 'noir',
    tokens: {
      scheme: 'dark',
      bg: '#101113',
      bgDeep: '#08090b',
      surface: '#191b1e',
      surfaceRaised: '#23272b',
      border: '#3c4147',
      text: '#f3f5f1',
      textMuted: '#a2aaa8',
      accent: '#d3ed83',
      accentText: '#202a0c',
      glow: 'rgba(211, 237, 131, 0.2)',
    },
  },
  {
    id: 'aurora',
    name: 'オーロラ',
    reading: 'Aurora',
    description: '光の屈折、透明感のあるティールの面',
    artwork: 'aurora',
    tokens: {
      scheme: 'dark',
      bg: '#082b32',
      bgDeep: '#051b24',
      surface: '#103b43',
      surfaceRaised: '#20535b',
      border: '#467178',
      text: '#e6faf7',
      textMuted: '#9fc5c5',
      accent: '#90e1ce',
      accentText: '#0b3633',
      glow: 'rgba(144, 225, 206, 0.3)',
    },
  },
] as const satisfies readonly ThemeEntry[];

/**
 * The union of the literal ids, which grows by itself when a theme is added. It depends on how the
 * table is declared: `as const` keeps 'light' from widening to string, and `satisfies` checks the
 * entries without replacing their types. Annotating the table as ThemeEntry[] would turn this into
 * plain string.
 */
export type ThemeId = (typeof table)[number]['id'];
/**
 * Extract first drops the entries without an illustration, such as `light`; indexing the full
 * union by a property that some members lack would not compile. What remains is the union from
 * 'pop' to 'aurora'.
 */
export type ThemeArtwork = Extract<(typeof table)[number], { artwork: string }>['artwork'];

/**
 * The shape for code that uses themes: a ThemeEntry whose two string fields are narrowed to the
 * values that occur in the table.
 */
export interface Theme extends ThemeEntry {
  id: ThemeId;
  /**
   * Undefined for themes without an illustration, so code that reads it has to handle that case.
   */
  artwork?: ThemeArtwork;
}

/**
 * The same array under a wider type, not a copy. Through it `artwork` can be read on any theme,
 * which the table's own union of literal types would refuse.
 */
export const THEMES: readonly Theme[] = table;

/** The values that the settings record accepts. */
export const THEME_IDS: readonly ThemeId[] = THEMES.map((theme) => theme.id);

/**
 * The type ties this to the table: removing `light` there stops this line from compiling. It is
 * independent of the fallback in getTheme, which takes whichever theme stands first. Both are
 * `light` as long as that entry leads the table, so reordering the list can part them.
 */
export const DEFAULT_THEME_ID: ThemeId = 'light';

/**
 * Accepts any string and always returns a theme. Replaced ids are not translated here:
 * getTheme('kurage') gives `light`, while getTheme(normalizeThemeId('kurage')) gives `midnight`.
 * Stored ids therefore have to be normalized first.
 */
export function getTheme(id: string): Theme {
  // The cast holds because the table is a literal with entries; emptying it would make this return
  // undefined despite the type.
  return THEMES.find((theme) => theme.id === id) ?? (THEMES[0] as Theme);
}

/** Ids that settings of earlier versions may hold, with the theme that took their place. */
const LEGACY_THEME_MAP = new Map<string, ThemeId>(
  Object.entries({
    atelier: 'editorial',
    botanical: 'bauhaus',
    neon: 'clay',
    washi: 'noir',
    cosmic: 'aurora',
    shinkai: 'dark',
    nagi: 'light',
    kuroshio: 'midnight',
    sango: 'ivory',
    yakouchu: 'midnight',
    ryuhyo: 'light',
    yunagi: 'dark',
    sakuragai: 'ivory',
    kurage: 'midnight',
  } as const),
);

/**
 * One lookup is enough, because the map's targets are typed as current ids and never lead to
 * another old one. The result is a string and not a ThemeId, since an unknown id passes through as
 * it came; getTheme then settles on a theme for it.
 */
export function normalizeThemeId(id: string): string {
  // A Map finds only its own entries. Indexing a plain object with 'constructor' would return an
  // inherited member instead of undefined, and the id would not come back unchanged.
  return LEGACY_THEME_MAP.get(id) ?? id;
}
