/*
 * Checks the colours built from the catalogue's settings and the font stack made from a font's
 * name.
 */
import Color from 'color'
import { expect, test } from 'vitest'
import { DEFAULT_SETTINGS } from '@/type/HelperSettings'
import { buildCatalogTheme } from './buildCatalogTheme'
import { resolveCatalogFont } from './catalogFont'

test('a dark menu raises its surfaces by points of lightness, and keeps dark letters legible', () => {
  const theme = buildCatalogTheme({
    ...DEFAULT_SETTINGS.catalog,
    colorBackground: '#101820',
    colorFontProductName: '#000',
  })
  expect(theme).toMatchObject({ surface: '#213142', text: '#f5f7fa' })
  // Black letters on this dark surface would have far too little contrast, so the theme must give
  // back another colour than the one set.
  expect(Color(theme['product-name']).contrast(Color(theme.surface))).toBeGreaterThanOrEqual(4.5)
})

// Case, spaces, accents and quotes in the setting make no difference, and a missing one falls back
// to Segoe UI.
test.each([
  ['MONTSERRAT ', '"Montserrat"', null],
  ['open  sáns', '"Open Sans"', null],
  ["'Playfair Display'", '"Playfair Display"', 'Playfair Display'],
  [null, '"Segoe UI"', null],
])('the font %s', (setting, first, remoteFamily) => {
  const font = resolveCatalogFont(setting)
  expect([font.stack.split(',')[0], font.remoteFamily]).toEqual([first, remoteFamily])
})
