import { isCodeText } from './isCodeText'

/**
 * Takes the quantity of "3*" or "3*name" for the product that is touched next. A code that no Enter has ended leaves the
 * search field: the next scan would be typed behind it.
 */
export function takeTypedQuantity(field: HTMLInputElement | null): number | null {
  const text = field?.value.replace(/\s/g, '').replace(',', '.') ?? ''
  if (field && isCodeText(text)) field.value = ''
  const [, quantity] = text.match(/^(\d+(?:\.\d+)?)\*(?!\d+$)/) ?? []
  return quantity === undefined ? null : Number(quantity)
}
