import { readSearchText } from '@/sale/item/readSearchText'

/**
 * Takes the quantity of "3*" or "3*name" for the product that is touched next. A code that no Enter has ended leaves the
 * search field: the next scan would be typed behind it.
 */
export function takeTypedQuantity(field: HTMLInputElement | null): number | null {
  const { quantity, product, isCode } = readSearchText(field?.value ?? '')
  if (field && isCode) field.value = ''
  return isCode && product ? null : quantity
}
