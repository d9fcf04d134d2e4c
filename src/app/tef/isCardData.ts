/** The year and month of the card's end, then its service code: what follows the number on the magnetic stripe. */
const REST_OF_STRIPE = /^\d\d(0[1-9]|1[0-2])\d{3}/
const NUMBER_LENGTHS = [13, 14, 15, 16, 17, 18, 19]
/** A shorter number without the rest of the stripe could be the code of a product. */
const SHORTEST_ALONE = 15

/**
 * Whether a text that a reader typed is a card's number or its magnetic stripe: neither may be kept or sent. The signs
 * between the numbers do not count, for a field may have dropped them.
 */
export function isCardData(text: string): boolean {
  const digits = text.replace(/\D/g, '')
  return NUMBER_LENGTHS.some(length => {
    const rest = digits.slice(length)
    const isWhole = digits.length === length ? length >= SHORTEST_ALONE : REST_OF_STRIPE.test(rest)
    return isWhole && /^[2-6]/.test(digits) && hasCheckDigit(digits.slice(0, length))
  })
}

/** Luhn's sum: from the right, each second digit counts twice. */
function hasCheckDigit(number: string): boolean {
  const digits = [...number].reverse().map(Number)
  const values = digits.map((digit, place) => (place % 2 === 0 ? digit : digit * 2 - (digit > 4 ? 9 : 0)))
  return values.reduce((sum, value) => sum + value, 0) % 10 === 0
}
