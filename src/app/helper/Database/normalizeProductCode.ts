/**
 * The leading digits of a code without leading zeros, so that "0045" and "45" meet. It stays text: as a number, long
 * codes would lose their last digits and sell the wrong product.
 */
export function normalizeProductCode(code: unknown): string {
  const digits = /^\d+/.exec(String(code ?? ''))?.[0]
  if (digits === undefined) return 'NaN'
  return digits.replace(/^0+(?=\d)/, '')
}
