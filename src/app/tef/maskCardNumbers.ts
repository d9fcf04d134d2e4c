/** A card's number, with what follows it on the magnetic stripe. */
const WHOLE_NUMBER = /(?<!\d)(\d{6})(\d{3,9})(\d{4})(?!\d)(?:(=)[^\s"?]*|(\^)[^"?\n]*)?/g
/** A card's number in groups, as it stands on the card. */
const GROUPED_NUMBER = /(?<!\d)(\d{4}[ -]\d{2})(\d{2}[ -]\d{4}[ -]|\d{4}[ -]\d?)(\d{4})(?!\d)/g

/** Leaves the first six and the last four digits of whatever may be a whole card number. */
export function maskCardNumbers(text: string): string {
  const mask = (digits: string) => digits.replace(/\d/g, '*')
  return text
    .replace(GROUPED_NUMBER, (_all, bin, middle, last) => bin + mask(middle) + last)
    .replace(WHOLE_NUMBER, (_all, bin, middle, last, equals = '', caret = '') => {
      const stripe = equals || caret
      return bin + mask(middle) + last + stripe + (stripe && '***')
    })
}
