/**
 * Reads a number written with either decimal separator: of "," and "." the later one is the decimal separator and the
 * other groups thousands. Null for everything that is no number, an empty text included.
 */
export function parseNumber(value: unknown): number | null {
  const text = String(value ?? '').trim()
  if (text === '') return null
  const [decimal, grouping] = text.lastIndexOf(',') > text.lastIndexOf('.') ? [',', '.'] : ['.', ',']
  const number = Number(text.replaceAll(grouping, '').replace(decimal, '.'))
  return Number.isFinite(number) ? number : null
}

/** The number when it is greater than 0, else null: limits and copies that "", null and 0 leave unset. */
export function parsePositiveNumber(value: unknown): number | null {
  const number = parseNumber(value)
  return number !== null && number > 0 ? number : null
}

/** Rounds to the nearest, halves upwards. The one rounding of the terminal: every total depends on it. */
export function roundDecimals(value: number | null | undefined, decimals = 0): number {
  const factor = 10 ** decimals
  // Adding 0 turns -0 into 0.
  return Math.round((value ?? 0) * factor) / factor + 0
}

/** Writes a number the Brazilian way: 1234.5 is "1.234,50". What is no number counts as 0. */
export function formatNumber(
  value: unknown = 0,
  decimals = 2,
  decimalSeparator = ',',
  thousandsSeparator = '.',
): string {
  const places = Math.abs(decimals)
  const [integer = '', fraction = ''] = String(roundDecimals(parseNumber(value), places)).split('.')
  const grouped = integer.replace(/\B(?=(\d{3})+$)/g, () => thousandsSeparator)
  return places === 0 ? grouped : `${grouped}${decimalSeparator}${fraction.padEnd(places, '0')}`
}

/** Whether the value converts to a number and is neither null nor empty. */
export function isNumeric(value: unknown): boolean {
  return value !== null && value !== '' && !Number.isNaN(Number(value))
}

/** An amount in reais: 1234.5 is "R$ 1.234,50". */
export function formatMoney(value: unknown): string {
  return `R$ ${formatNumber(value)}`
}
