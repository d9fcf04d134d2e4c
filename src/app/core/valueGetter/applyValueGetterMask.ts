import { removeMask } from '@/helper/Function/identifiers'

/** The text as the mask writes it. Of several masks the first under which every character survives is used. */
export function applyValueGetterMask(text: string, mask: string | string[] | null): string {
  if (!text || !mask) return text ?? ''
  if (!Array.isArray(mask)) return fillMask(text, mask)
  const fitting = mask.map(one => fillMask(text, one)).find(masked => removeMask(masked).length >= text.length)
  return fitting ?? text
}

function fillMask(text: string, mask: string): string {
  let filled = ''
  let position = 0
  for (const place of mask) {
    if (position >= text.length) break
    if (!'09A'.includes(place)) {
      filled += place
      if (text[position] === place) position += 1
      continue
    }
    const fits = place === 'A' ? /[a-z\d]/i : /\d/
    while (position < text.length && !fits.test(text[position] ?? '')) position += 1
    filled += text[position] ?? ''
    position += 1
  }
  return filled.replace(/[^\p{L}\d]+$/u, '')
}
