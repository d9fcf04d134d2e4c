import { sanitizeText, sanitizeUtf8 } from '@/helper/Function/text'

const TYPOGRAPHY: Record<string, string> = {
  '“': '"',
  '”': '"',
  '‘': "'",
  '’': "'",
  '–': '-',
  '—': '-',
  '…': '...',
  '•': '*',
  '\u00a0': ' ',
}

/** The vertical bar of the printer's code page. */
const PRINTER_BAR = '\xb3'

/**
 * One byte goes out for each character, so whatever is left above 0xFF, or below a blank, would reach the printer as a
 * command: notes typed on phones are full of such characters.
 */
function replaceUnprintable(character: string): string {
  const typographic = TYPOGRAPHY[character]
  if (typographic !== undefined) return typographic
  const code = character.charCodeAt(0)
  if (code < 0x20 || code === 0x7f) return ''
  if (code <= 0xff) return character
  const plain = character.normalize('NFD').replace(/[\u0300-\u036f]/g, '')
  return /^[\x20-\x7e]+$/.test(plain) ? plain : '?'
}

/** A value as the printer can write it: plain letters, one byte each, on one line. */
export function cleanPrinterText(value: unknown): string {
  if (value === null || value === undefined || value === false) return ''
  // Some telephones write an accent as a character of its own.
  const plain = sanitizeUtf8(sanitizeText(String(value).normalize('NFC'), false, false))
  return Array.from(plain, replaceUnprintable).join('').replaceAll('|', PRINTER_BAR)
}
