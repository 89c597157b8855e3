import { Moon, Palette, Sun } from 'lucide-react';
import { DESIGN_THEMES, STANDARD_THEMES } from './theme';

/** The themes as every chooser shows them. */
export const GROUPS = [
  { label: 'ライト', icon: Sun, themes: STANDARD_THEMES.filter((theme) => theme.tokens.scheme === 'light') },
  { label: 'ダーク', icon: Moon, themes: STANDARD_THEMES.filter((theme) => theme.tokens.scheme === 'dark') },
  { label: 'デザイン', icon: Palette, themes: DESIGN_THEMES },
];
