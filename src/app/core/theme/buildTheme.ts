/*
 * Builds the theme object that components read and `writeTheme` puts on the document. A plain
 * theme is made first from the normalized name and its palette; a valid brand colour then adds two
 * brand sides and replaces some named colours. The contrast helpers choose the letters and shift
 * colours where legibility demands it.
 */
import type { ThemeName } from '@/type/HelperSettings'
import { NAMED_COLORS, type ThemeColor } from '@/type/namedColors'
import { adjustColorForContrast, CONTRAST_MIN_TEXT, ensureContrast, getBrandColorInfo } from './contrast'
import { normalizeTheme, PALETTES, type Palette } from './palettes'

export interface BrandSide {
  color: string
  /** The colour as text on the theme's surface. */
  text: string
  /** The letter on the colour. */
  on: string
  /**
   * True when the letter is black, not when the colour is dark.
   */
  onDark: boolean
  onOverlay: string
  onShadow: 'none' | null
  onIcon: 'none' | null
}

export interface Theme {
  $name: ThemeName
  $isLight: boolean
  $colors: Palette
  /**
   * Null without a valid brand colour; a secondary colour alone does not fill it.
   */
  $brand: { color: string; text: string; primary: BrandSide; secondary: BrandSide } | null
  /**
   * A fresh copy for each theme, unlike `$colors`, which is the shared palette object and must not
   * be changed.
   */
  $themeColors: Record<ThemeColor, string>
  $borderRadius: number
  $borderRadiusLg: number
  $borderRadiusSm: number
  $boxShadow: string
  $boxShadowActive: string
  $boxShadowLg: string
  $boxShadowSm: string
  $fontFamily: string
}

const FULL_COLOR = /^#[\da-f]{6}$/i

/** The theme of a key, in the store's colours when it has a valid one. */
export function buildTheme(key: unknown, brandColor: string | null, brandSecondaryColor: string | null): Theme {
  const $name = normalizeTheme(key)
  const $colors = PALETTES[$name]
  const isHighContrast = $name === 'highContrast'
  const theme: Theme = {
    $name,
    $isLight: $name === 'light',
    $colors,
    $brand: null,
    $themeColors: { ...NAMED_COLORS },
    $borderRadius: 0,
    $borderRadiusLg: 0,
    $borderRadiusSm: 0,
    $boxShadow: 'var(--shadow)',
    $boxShadowActive: 'var(--shadow-active)',
    $boxShadowLg: 'var(--shadow-lg)',
    $boxShadowSm: 'var(--shadow-sm)',
    $fontFamily: 'var(--font)',
  }
  // Nothing below runs without a six-digit brand colour, so the `?? ''` further down only
  // satisfies the type.
  if (!FULL_COLOR.test(brandColor ?? '')) return theme

  const buildSide = (color: string): BrandSide => {
    // A minimum of 0 leaves the colour where it is and only picks the better letter; 7 may move
    // it.
    const { color: fill, letter, dark, overlay } = getBrandColorInfo(color, isHighContrast ? 7 : 0)
    return {
      color: fill,
      text: ensureContrast(fill, $colors.surface, NAMED_COLORS.primary),
      on: letter,
      onDark: dark,
      onOverlay: overlay,
      onShadow: dark ? 'none' : null,
      onIcon: dark ? 'none' : null,
    }
  }
  const primary = buildSide(brandColor ?? '')
  const secondary = buildSide(
    FULL_COLOR.test(brandSecondaryColor ?? '') ? (brandSecondaryColor ?? '') : NAMED_COLORS.secondary,
  )
  // The shades aim for this contrast with the primary letter. A lightness of 50 becomes 53.5 at
  // the full 7 %, and the shift shrinks by tenths while the contrast falls short.
  const minimum = isHighContrast ? 7 : CONTRAST_MIN_TEXT
  return {
    ...theme,
    $brand: { color: primary.color, text: primary.text, primary, secondary },
    $themeColors: {
      ...theme.$themeColors,
      primary: primary.color,
      primaryWhite: adjustColorForContrast(primary.color, 'lighten', 0.07, primary.on, minimum),
      primaryDark: adjustColorForContrast(primary.color, 'darken', 0.07, primary.on, minimum),
      secondary: secondary.color,
    },
  }
}
