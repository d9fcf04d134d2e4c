/*
 * Turns the sale's lines and the typed identifier into the request body, with one hash for the
 * cart alone and one for cart and customer together. Comparing them later shows whether a stored
 * transaction still fits the sale. The idempotency key is part of neither.
 */
import { md5Hex } from '@/helper/Function/digests'
import { removeMask } from '@/helper/Function/identifiers'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'
import type { SaleProduct } from '@/type/SaleProduct'

/** What Verantis is asked. The fingerprints are taken over compact JSON, so the order of the fields matters. */

export function parseVerantisIdentifier(text: string | null) {
  const typed = (text ?? '').trim()
  if (!typed) return null
  const digits = removeMask(typed)
  // Exactly 11 or 14 digits make a document; anything else is a voucher, sent in capitals.
  return /^(\d{11}|\d{14})$/.test(digits)
    ? ({ type: 'cnpj_cpf', value: digits } as const)
    : ({ type: 'voucher', value: typed.toUpperCase() } as const)
}

/**
 * Fixed decimals give equal amounts the same text, and so the same hash: 1.5 with 3 decimals is
 * "1.500".
 */
const write = (amount: unknown, decimals: number) => roundDecimals(parseNumber(amount), decimals).toFixed(decimals)

export function verantisCartItems(lines: readonly SaleProduct[]) {
  return lines
    .filter(line => !line.cancelled)
    .map(({ idproduct, quantity, price }, index) => ({
      line: String(index + 1),
      product_id: idproduct,
      quantity: write(quantity, 3),
      unit_price: write(price, 3),
      total: write(price * quantity, 2),
    }))
}

export function verantisCartFingerprint(lines: readonly SaleProduct[]): string {
  return md5Hex(JSON.stringify(verantisCartItems(lines)))
}

/** Null without an identifier or without a line. */
export function buildVerantisRequest(
  text: string | null,
  lines: readonly SaleProduct[],
  idempotencyKey = `verantis-${crypto.randomUUID()}`,
) {
  const identifier = parseVerantisIdentifier(text)
  const items = verantisCartItems(lines)
  if (!identifier || items.length === 0) return null
  // The computed key overwrites one of the two nulls in place, so both fields are sent in the same
  // order.
  const body = { customer: { cnpj_cpf: null, voucher: null, [identifier.type]: identifier.value }, items }
  return {
    body,
    identifier: identifier.value,
    identifierType: identifier.type,
    cartFingerprint: md5Hex(JSON.stringify(items)),
    requestFingerprint: md5Hex(JSON.stringify(body)),
    idempotencyKey,
  }
}

export type VerantisRequest = NonNullable<ReturnType<typeof buildVerantisRequest>>
