import { isNumeric } from '@/helper/Function/numbers'

/** The code that ends a search text: "101", or "3*101" for three of it. Null for words of a name. */
export function readTypedCode(text: string): { code: string; quantity?: number } | null {
  const parts = text.replace(/\s/g, '').split('*')
  if (parts.length > 2 || !parts.every(isNumeric)) return null
  const [code = '', quantity] = parts.reverse()
  return { code, ...(quantity && { quantity: Number(quantity) }) }
}
