import { onlyNumbers } from '@/helper/Function/identifiers'
import { parseNumber } from '@/helper/Function/numbers'

interface PixStaticCode {
  pixKey: string | null | undefined
  amount: number | string | null | undefined
}

/** A CNPJ may hold letters. */
const MASKED_CNPJ = /^[\dA-Z]{2}\.[\dA-Z]{3}\.[\dA-Z]{3}\/[\dA-Z]{4}-\d{2}$/i

/** A telephone in international form keeps its country code only with a plus sign; all else is digits, or as typed. */
export function normalizePixKey(key: string): string {
  const text = key.trim()
  if (text.includes('@')) return text.toLowerCase()
  if (MASKED_CNPJ.test(text)) return text.replace(/\W/g, '').toUpperCase()
  if (!/^[\d.()/+\-\s]+$/.test(text)) return text
  const digits = onlyNumbers(text)
  return /^55\d{10,11}$/.test(digits) ? `+${digits}` : digits
}

/** One data object of the code: its identifier, the number of its characters in two digits, its value. */
function pixField(identifier: string, value: string): string {
  return `${identifier}${String([...value].length).padStart(2, '0')}${value}`
}

/** CRC-16/CCITT-FALSE as four upper-case hexadecimal digits. */
function crc16(text: string): string {
  let crc = 0xffff
  for (const character of text) {
    crc ^= character.charCodeAt(0) << 8
    for (let bit = 0; bit < 8; bit += 1) crc = crc & 0x8000 ? (crc << 1) ^ 0x1021 : crc << 1
    crc &= 0xffff
  }
  return crc.toString(16).toUpperCase().padStart(4, '0')
}

/** The text of a Pix code that pays the store without a provider: the customer's bank reads key and amount from it. */
export function buildPixStaticCode({ pixKey, amount }: PixStaticCode): string {
  if (!pixKey) throw new Error('pixKey é obrigatório')
  if (amount === null || amount === undefined || amount === '') throw new Error('amount é obrigatório')
  const value = parseNumber(amount)
  if (value === null || !Number.isFinite(value)) throw new Error('amount inválido')

  const unsigned = [
    pixField('00', '01'),
    pixField('26', pixField('00', 'BR.GOV.BCB.PIX') + pixField('01', normalizePixKey(pixKey))),
    pixField('52', '0000'),
    pixField('53', '986'),
    pixField('54', value.toFixed(2)),
    pixField('58', 'BR'),
    pixField('59', 'N'),
    pixField('60', 'C'),
    pixField('62', pixField('05', '***')),
    '6304',
  ].join('')
  return unsigned + crc16(unsigned)
}
