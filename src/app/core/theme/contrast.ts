/** Colours that stay legible: contrast as WCAG 2 measures it, lightness in points from 0 to 100. */

import Color, { type ColorInstance } from 'color'

export const CONTRAST_MIN_TEXT = 4.5
/** Large text and details of secondary weight. */
export const CONTRAST_MIN_LARGE = 3

/** The colour read, or the fallback when it is missing or unreadable. */
export function parseColor(color: string | null | undefined, fallback: string): ColorInstance {
  try {
    return Color(color || fallback)
  } catch {
    // What a store typed may be no colour at all.
    return Color(fallback)
  }
}

/** The colour moved away from its background until it can be read on it. */
export function ensureContrast(
  color: string | null | undefined,
  background: string,
  fallback: string,
  minimum = CONTRAST_MIN_TEXT,
): string {
  const ground = parseColor(background, '#ffffff')
  const step = ground.isLight() ? -6 : 6
  let result = parseColor(color, fallback)
  for (let tries = 0; tries < 18 && result.contrast(ground) < minimum; tries += 1) result = moveLightness(result, step)
  return result.hex()
}

/** Lightens or darkens as far as the letters on the colour stay legible. */
export function adjustColorForContrast(
  color: string,
  operation: 'lighten' | 'darken',
  amount: number,
  against: string,
  minimum = CONTRAST_MIN_TEXT,
): string {
  const base = parseColor(color, '#000000')
  const letter = parseColor(against, '#ffffff')
  let result = base
  for (let tenths = 10; tenths >= 0; tenths -= 1) {
    const part = (amount * tenths) / 10
    result = withLightness(base, base.hsl().lightness() * (operation === 'lighten' ? 1 + part : 1 - part))
    if (result.contrast(letter) >= minimum) break
  }
  return result.hex()
}

export interface BrandColorInfo {
  color: string
  /** The letter on the colour: black or white, whichever contrasts more. */
  letter: '#000000' | '#ffffff'
  dark: boolean
  contrast: number
  overlay: string
}

/** A store's colour with its letter; with a minimum contrast the colour moves to where its letter reaches it. */
export function getBrandColorInfo(color: string | null | undefined, minimum = 0): BrandColorInfo {
  const read = parseColor(color, '#000000')
  const black = Color('#000000')
  const white = Color('#ffffff')
  let result = read
  let dark = read.contrast(black) > read.contrast(white)

  if (minimum > 0) {
    const forWhite = moveUntil(read, -2, variant => variant.contrast(white) >= minimum)
    const forBlack = moveUntil(read, 2, variant => variant.contrast(black) >= minimum)
    const lightness = read.hsl().lightness()
    const toWhite = Math.abs(forWhite.hsl().lightness() - lightness)
    const toBlack = Math.abs(forBlack.hsl().lightness() - lightness)
    if (toWhite !== toBlack) dark = toBlack < toWhite
    result = dark ? forBlack : forWhite
  }
  return {
    color: result.hex().toLowerCase(),
    letter: dark ? '#000000' : '#ffffff',
    dark,
    contrast: result.contrast(dark ? black : white),
    overlay: dark ? 'rgb(255 255 255 / .35)' : 'rgb(0 16 40 / .3)',
  }
}

function moveUntil(color: ColorInstance, step: number, isEnough: (variant: ColorInstance) => boolean): ColorInstance {
  let result = color
  for (let tries = 0; tries < 60 && !isEnough(result); tries += 1) result = moveLightness(result, step)
  return result
}

const moveLightness = (color: ColorInstance, points: number) => withLightness(color, color.hsl().lightness() + points)

function withLightness(color: ColorInstance, lightness: number): ColorInstance {
  return color.hsl().lightness(Math.min(100, Math.max(0, lightness)))
}
