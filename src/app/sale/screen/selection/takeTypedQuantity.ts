import { isCodeText } from './isCodeText'

/**
 * Takes "3*" out of the search field, for the product that is touched next. A code that no Enter has ended goes too: the next
 * scan would be typed behind it.
 */
export function takeTypedQuantity(field: HTMLInputElement | null): number | null {
  const text = field?.value.replace(/\s/g, '').replace(',', '.') ?? ''
  if (!field || !isCodeText(text)) return null
  field.value = ''
  return text.endsWith('*') ? Number(text.slice(0, -1)) : null
}
