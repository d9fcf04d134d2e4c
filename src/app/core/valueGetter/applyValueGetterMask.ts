import { fillMask, removeMask } from '@/helper/Function/identifiers'

/** The text as the mask writes it. Of several masks the first under which every character survives is used. */
export function applyValueGetterMask(text: string, mask: string | string[] | null): string {
  if (!text || !mask) return text ?? ''
  if (!Array.isArray(mask)) return fillMask(text, mask)
  const fitting = mask.map(one => fillMask(text, one)).find(masked => removeMask(masked).length >= text.length)
  return fitting ?? text
}
