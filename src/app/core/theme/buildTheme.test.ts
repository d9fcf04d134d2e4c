/*
 * Checks the path from a store's colours through `buildTheme` to the CSS properties of
 * `themeProperties`, without a document. It covers the contrast rules, the refusal of unusable
 * colours and the agreement between palettes and style sheet.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { buildTheme } from './buildTheme'
import { parseColor } from './contrast'
import { PALETTES } from './palettes'
import { themeProperties } from './writeTheme'

const channels = (color: string) => parseColor(color, '#000').rgb().array().map(Math.round)
/**
 * Two units of leeway per channel absorb the rounding of HSL steps. A missing colour is read as
 * black.
 */
const isNear = (color: string | undefined, expected: string) =>
  channels(color ?? '').every((value, index) => Math.abs(value - (channels(expected)[index] ?? 0)) <= 2)

test('a store in red, high contrast: its colour is darkened until white letters stand out', () => {
  // Lightness falls in steps of 2 from about 50.6 to 38.6, where white reaches a contrast of 7.
  // The three-digit `#fff` is refused, so the secondary side uses the named colour.
  const properties = themeProperties(buildTheme('highContrast', '#d32f2f', '#fff'))
  expect(isNear(properties['--qv-brand'], '#a22222')).toBe(true)
  expect(properties).toMatchObject({
    '--qv-on-primary': '#ffffff',
    '--qv-on-secondary': '#000000',
    '--qv-on-secondary-shadow': 'none',
    '--qv-surface': '#000000',
  })
  expect(properties).not.toHaveProperty('--qv-on-primary-shadow')
})

test('a middle grey moves to the nearer side, which is the light one', () => {
  // From lightness 50.2, black letters reach 7 after 10 points up, white ones only after 16 points
  // down.
  const { $brand } = buildTheme('highContrast', '#808080', null)
  expect(isNear($brand?.color, '#9a9a9a')).toBe(true)
  expect($brand?.primary.on).toBe('#000000')
})

test('the light theme leaves the store its colour and writes no palette', () => {
  const properties = themeProperties(buildTheme('light', '#D32F2F', null))
  expect(properties['--qv-brand']).toBe('#d32f2f')
  expect(properties).not.toHaveProperty('--qv-surface')
  expect(themeProperties(buildTheme('pink', null, null))).toEqual({})
})

test('our own blue as a brand gets black letters: they contrast more', () => {
  expect(buildTheme('light', '#007bff', null).$brand?.primary).toMatchObject({ on: '#000000', onShadow: 'none' })
})

// 'red' is a colour to the library, but only `#` with six hex digits counts here. Without a valid
// brand colour the valid secondary one is ignored too.
for (const color of ['#fff', '', 'red', '#12345g', null]) {
  test(`${JSON.stringify(color)} is no brand colour`, () => {
    const theme = buildTheme('light', color, '#112233')
    expect(theme.$brand).toBeNull()
    expect(theme.$themeColors.secondary).toBe('#EF8A17')
  })
}

test('dark and high contrast write all 36 colours, and the style sheet holds those of the light theme', () => {
  const sheet = readFileSync(`${import.meta.dirname}/tokens.css`, 'utf8')
  const normalize = (value: string) => value.replace(/\b0\./g, '.')
  for (const name of ['dark', 'highContrast'] as const) {
    expect(Object.keys(themeProperties(buildTheme(name, null, null)))).toHaveLength(36)
  }
  // The light theme writes no palette, so its values must stand in the sheet, each before a
  // closing parenthesis.
  for (const value of Object.values(PALETTES.light)) expect(normalize(sheet)).toContain(`${value})`)
})
