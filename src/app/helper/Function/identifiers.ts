/** Brazilian identifiers: their masks and their check digits. */

/** The text without the characters of a mask. */
export function removeMask(text: string | null | undefined): string {
  return (text ?? '').replace(/[.\-/: ()[\]{}º°ª]/g, '')
}

export function onlyNumbers(value: unknown): string {
  return String(value ?? '').replace(/[^0-9]/g, '')
}

/** Letters and digits in upper case: the form in which CPF, CNPJ, telephone and CEP are compared. */
export function normalizeAlphanumeric(value: unknown): string {
  return String(value ?? '')
    .replace(/[^A-Za-z0-9]/g, '')
    .toUpperCase()
}

/** Puts the text into a mask's places, 0 and 9 for a digit and A for a letter too, and drops what follows the last one. */
export function fillMask(text: string, mask: string): string {
  let filled = ''
  let position = 0
  for (const place of mask) {
    if (position >= text.length) break
    if (!'09A'.includes(place)) {
      filled += place
      if (text[position] === place) position += 1
      continue
    }
    const fits = place === 'A' ? /[a-z\d]/i : /\d/
    while (position < text.length && !fits.test(text[position] ?? '')) position += 1
    filled += text[position] ?? ''
    position += 1
  }
  return filled.replace(/[^\p{L}\d]+$/u, '')
}

/** The mask of a CPF or CNPJ as it is being typed; the CNPJ may hold letters. */
export function formatCpfCnpj(value: unknown): string {
  const characters = normalizeAlphanumeric(value)
  return characters.length > 11
    ? fillMask(characters, 'AA.AAA.AAA/AAAA-AA')
    : fillMask(onlyNumbers(characters), '000.000.000-00')
}

export function formatPhone(value: unknown): string {
  const digits = onlyNumbers(value)
  return fillMask(digits, digits.length > 10 ? '(00) 00000-0000' : '(00) 0000-0000')
}

const weightedSum = (characters: string, weights: readonly number[]) =>
  weights.reduce((sum, weight, index) => sum + weight * (characters.charCodeAt(index) - 48), 0)

/** 11 minus the rest of the division by 11, where 10 and 11 become 0. */
const modulo11Digit = (sum: number) => (sum % 11 < 2 ? 0 : 11 - (sum % 11))

export function validateCpf(text: string | null | undefined): boolean {
  const digits = onlyNumbers(text)
  if (!/^\d{11}$/.test(digits) || /^(\d)\1+$/.test(digits)) return false
  const first = modulo11Digit(weightedSum(digits, [10, 9, 8, 7, 6, 5, 4, 3, 2]))
  const second = modulo11Digit(weightedSum(digits, [11, 10, 9, 8, 7, 6, 5, 4, 3, 2]))
  return digits.endsWith(`${first}${second}`)
}

/** Accepts the CNPJ of digits only and the one with letters, where a letter counts as its character code less 48. */
export function validateCnpj(text: string | null | undefined): boolean {
  const characters = normalizeAlphanumeric(text)
  if (!/^[A-Z0-9]{12}\d{2}$/.test(characters) || /^(\d)\1+$/.test(characters)) return false
  const first = modulo11Digit(weightedSum(characters, [5, 4, 3, 2, 9, 8, 7, 6, 5, 4, 3, 2]))
  const second = modulo11Digit(weightedSum(characters, [6, 5, 4, 3, 2, 9, 8, 7, 6, 5, 4, 3, 2]))
  return characters.endsWith(`${first}${second}`)
}

const EMAIL =
  /^(([^<>()[\]\\.,;:\s@"]+(\.[^<>()[\]\\.,;:\s@"]+)*)|(".+"))@((\[\d{1,3}\.\d{1,3}\.\d{1,3}\.\d{1,3}])|(([a-z0-9-]+\.)+[a-z]{2,}))$/

export function validateEmail(text: string | null | undefined): boolean {
  return EMAIL.test((text ?? '').toLowerCase())
}

export function isIpv4Address(text: string | null | undefined): boolean {
  const parts = (text ?? '').split('.')
  return parts.length === 4 && parts.every(part => /^\d{1,3}$/.test(part) && Number(part) <= 255)
}

/** The GS1 check digit: weights 3 and 1 in turn, the rightmost digit weighing 3. */
export function gtinCheckDigit(digits: string): number {
  const sum = [...digits]
    .reverse()
    .reduce((total, digit, index) => total + Number(digit) * (index % 2 === 0 ? 3 : 1), 0)
  return (10 - (sum % 10)) % 10
}

export function isValidGtin(text: string | null | undefined): boolean {
  const digits = text ?? ''
  return /^(\d{8}|\d{12,14}|\d{18})$/.test(digits) && gtinCheckDigit(digits.slice(0, -1)) === Number(digits.at(-1))
}
