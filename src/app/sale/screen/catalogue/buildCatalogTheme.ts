/*
 * Turns the store's catalogue settings into one flat record of CSS values. The background comes
 * first: whether it is dark picks the fixed greys and shadows, and the surface is derived from it.
 * The configured text colours then pass through the contrast check against whatever they are drawn
 * on, the surface or the ground.
 */
import { CONTRAST_MIN_LARGE, ensureContrast, parseColor } from '@/core/theme/contrast'
import type { HelperSettings } from '@/type/HelperSettings'
import { resolveCatalogFont } from './catalogFont'

const ACCENT = '#0f6fd6'
const INK = '#16283b'

/** The menu's style variables, by their name behind `--catalog-`: the store's colours, moved until they can be read. */
export function buildCatalogTheme(catalog: HelperSettings['catalog']) {
  const ground = parseColor(catalog.colorBackground, '#f2f5f9')
  const accent = parseColor(catalog.colorBackgroundCategoriesSumary, ACCENT)
  const isDark = ground.isDark()
  // Lightness is in percent and capped: a dark ground of 20 with raise(10, 26) gives 26, not 30.
  // One already above the cap comes down to it.
  const raise = (points: number, most: number) => ground.lightness(Math.min(ground.lightness() + points, most)).hex()
  const surface = isDark ? raise(10, 26) : '#ffffff'
  const text = isDark ? '#f5f7fa' : INK
  const textMuted = isDark ? '#c2ccd8' : '#5f7387'
  // Measured against the surface, since the raw accent may vanish there; the product price below
  // takes it as its third argument.
  const accentOnSurface = ensureContrast(accent.hex(), surface, ACCENT)
  return {
    background: ground.hex(),
    surface,
    'surface-muted': isDark ? raise(18, 34) : '#eef2f7',
    text,
    'text-muted': textMuted,
    accent: accent.hex(),
    'accent-on-surface': accentOnSurface,
    'accent-contrast': ensureContrast(accent.isDark() ? '#ffffff' : INK, accent.hex(), '#ffffff'),
    'accent-soft': accent.alpha(isDark ? 0.3 : 0.12).string(),
    border: isDark ? 'rgba(255, 255, 255, 0.14)' : 'rgba(22, 40, 59, 0.1)',
    'category-title': ensureContrast(catalog.colorFontCategoryName, ground.hex(), text),
    'nav-text': ensureContrast(catalog.colorFontCategoriesSumary, surface, text),
    'product-name': ensureContrast(catalog.colorFontProductName, surface, text),
    'product-price': ensureContrast(catalog.colorFontProductPrice, surface, accentOnSurface),
    'product-extras': ensureContrast(catalog.colorFontProductExtras, surface, textMuted, CONTRAST_MIN_LARGE),
    shadow: isDark ? '0 8px 20px rgba(0, 0, 0, 0.45)' : '0 6px 16px rgba(22, 40, 59, 0.08)',
    'text-shadow': catalog.fontShadow ? '0 1px 2px rgba(0, 0, 0, 0.35)' : 'none',
    font: resolveCatalogFont(catalog.fontDefault).stack,
  }
}
