import { isNumeric } from '@/helper/Function/numbers'

interface SearchText {
  /** The 3 of "3*789" or "3*arroz". */
  quantity: number | null
  /** A code or words of a name, without the quantity. */
  product: string
  /** A code, or a quantity that waits for one: nothing to look up before its Enter. */
  isCode: boolean
}

/** What somebody typed to find a product: a code or words of a name, perhaps behind a quantity. */
export function readSearchText(text: string): SearchText {
  const [, typedQuantity, rest = ''] = text.match(/^\s*(?:(\d+(?:[.,]\d+)?)\s*\*)?(.*)$/s) ?? []
  const quantity = typedQuantity === undefined ? null : Number(typedQuantity.replace(',', '.'))
  const product = rest.trim()
  return { quantity, product, isCode: product === '' ? quantity !== null : isNumeric(product) }
}
