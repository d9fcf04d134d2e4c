/** A number with the sign that follows it on the magnetic stripe, also as a Brazilian keyboard types it. */
const TRACK = /\d{13,19}[=^¨]/
/** Longer than any product's code that has a check digit of its own. */
const CARD_NUMBER = /^\d{15,19}$/

/** Whether a text that a reader typed is a card's number or its magnetic stripe: neither may be kept or sent. */
export function isCardData(text: string): boolean {
  return TRACK.test(text) || (CARD_NUMBER.test(text) && hasCheckDigit(text))
}

/** Luhn's sum: from the right, each second digit counts twice. */
function hasCheckDigit(number: string): boolean {
  const digits = [...number].reverse().map(Number)
  const values = digits.map((digit, place) => (place % 2 === 0 ? digit : digit * 2 - (digit > 4 ? 9 : 0)))
  return values.reduce((sum, value) => sum + value, 0) % 10 === 0
}
