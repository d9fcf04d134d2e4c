/** Leaves the first six and the last four digits of whatever may be a whole card number. */
export function maskCardNumbers(text: string): string {
  return text.replace(
    /(?<!\d)(\d{6})(\d{3,9})(\d{4})(?!\d)/g,
    (_all, bin, middle, last) => bin + '*'.repeat(middle.length) + last,
  )
}
