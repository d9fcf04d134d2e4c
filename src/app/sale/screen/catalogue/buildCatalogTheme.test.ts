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
  expect(Color(theme['product-name']).contrast(Color(theme.surface))).toBeGreaterThanOrEqual(4.5)
})

test('a menu without an accent of its own wears the brand', () => {
  const { catalog } = DEFAULT_SETTINGS
  expect(buildCatalogTheme(catalog, '#8E2157').accent).toBe('#8E2157')
  expect(buildCatalogTheme({ ...catalog, colorBackgroundCategoriesSumary: '#006644' }, '#8E2157').accent).toBe(
    '#006644',
  )
})

test.each([
  ['MONTSERRAT ', '"Montserrat"', null],
  ['open  sáns', '"Open Sans"', null],
  ["'Playfair Display'", '"Playfair Display"', 'Playfair Display'],
  [null, '"Segoe UI"', null],
])('the font %s', (setting, first, remoteFamily) => {
  const font = resolveCatalogFont(setting)
  expect([font.stack.split(',')[0], font.remoteFamily]).toEqual([first, remoteFamily])
})
