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
  '°': 'o',
  '¼': '1/4',
  '½': '1/2',
  '¾': '3/4',
  '²': '2',
  '³': '3',
  '×': 'x',
  '´': "'",
  '«': '"',
  '»': '"',
  ß: 'ss',
  Æ: 'AE',
  æ: 'ae',
  Ø: 'O',
  ø: 'o',
}

/**
 * One byte goes out for each character, so whatever is left outside ASCII would reach the printer as a command, or as
 * another sign of its code page: notes typed on phones are full of such characters.
 */
function replaceUnprintable(character: string): string {
  const typographic = TYPOGRAPHY[character]
  if (typographic !== undefined) return typographic
  const code = character.charCodeAt(0)
  if (code < 0x20 || code === 0x7f) return ''
  if (code < 0x7f) return character
  const plain = character.normalize('NFD').replace(/[\u0300-\u036f]/g, '')
  return /^[\x20-\x7e]+$/.test(plain) ? plain : '?'
}

/** A value as the printer can write it: plain letters, one byte each, on one line. */
export function cleanPrinterText(value: unknown): string {
  if (value === null || value === undefined || value === false) return ''
  // Some telephones write an accent as a character of its own.
  const plain = sanitizeUtf8(sanitizeText(String(value).normalize('NFC'), false, false))
  return Array.from(plain, replaceUnprintable).join('')
}
