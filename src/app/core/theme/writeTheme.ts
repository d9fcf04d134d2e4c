import type { BrandSide, Theme } from './buildTheme'
import { adjustColorForContrast, CONTRAST_MIN_TEXT, parseColor } from './contrast'

let written: string[] = []

/** Writes the theme onto the document, where the rules of `theme.css` read it, in the place of the last one. */
export function writeTheme(theme: Theme): void {
  const { dataset, style } = document.documentElement
  const properties = themeProperties(theme)
  dataset.theme = theme.$name
  style.colorScheme = theme.$isLight ? 'light' : 'dark'
  for (const name of written) style.removeProperty(name)
  for (const [name, value] of Object.entries(properties)) style.setProperty(name, value)
  written = Object.keys(properties)
}

/** The named colour properties of a theme. The light one writes no palette: the rules hold its values themselves. */
export function themeProperties(theme: Theme): Record<string, string> {
  const properties: Record<string, string> = {}
  if (!theme.$isLight) {
    for (const [token, value] of Object.entries(theme.$colors)) properties[`--qv-${toKebab(token)}`] = value
  }
  const { $brand: brand, $name } = theme
  if (!brand) return properties

  properties['--qv-brand'] = brand.color
  properties['--qv-brand-text'] = brand.text
  const minimum = $name === 'highContrast' ? 7 : CONTRAST_MIN_TEXT
  for (const side of ['primary', 'secondary'] as const)
    Object.assign(properties, sideProperties(side, brand[side], minimum))
  return properties
}

function sideProperties(name: 'primary' | 'secondary', side: BrandSide, minimum: number): Record<string, string> {
  const shade = (operation: 'lighten' | 'darken') =>
    adjustColorForContrast(side.color, operation, 0.07, side.on, minimum)
  const properties: Record<string, string> = {
    [`--qv-on-${name}`]: side.on,
    [`--qv-on-${name}-overlay`]: side.onOverlay,
    // The toolkit's surfaces and borders read the colour as three numbers.
    [`--bs-${name}-rgb`]: parseColor(side.color, '#000000').rgb().array().map(Math.round).join(', '),
    // What buttons are filled with, from the lighter shade to the darker one.
    [`--${name}-fill`]: `${shade('lighten')}, ${shade('darken')}`,
  }
  if (name === 'secondary') properties['--secondary'] = side.color
  if (side.onDark) {
    // Dimmed for a dark theme, yellow turns to mud.
    if (name === 'primary') properties['--qv-pale-band'] = side.color
    properties[`--qv-on-${name}-shadow`] = 'none'
    properties[`--qv-on-${name}-icon`] = 'none'
    properties[`--qv-on-${name}-divider`] = 'rgb(60 66 72 / .35)'
  }
  return properties
}

const toKebab = (token: string) => token.replace(/[A-Z]/g, letter => `-${letter.toLowerCase()}`)
