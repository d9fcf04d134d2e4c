import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { removeAccents } from '@/helper/Function/text'
import type { PaymentMethodRecord } from '@/type/database'

/** Card machines cut long names short. */
const CUT_NAME_LENGTH = 16

const normalize = (text: string | null | undefined) =>
  removeAccents(text ?? '')
    .toUpperCase()
    .replace(/\s+/g, ' ')
    .trim()

/** Compares a card's brand with those that the method allows; a method without a list allows all. */
export function matchAllowedCardBrand(
  paymentMethod: Pick<PaymentMethodRecord, 'allowedcardbrands'>,
  cardBrand: string | null | undefined,
): 'ok' | 'unknown' | 'mismatch' {
  const allowed = (paymentMethod.allowedcardbrands ?? '')
    .split(/[\n,;]/)
    .map(normalize)
    .filter(Boolean)
  const brand = normalize(cardBrand)
  if (allowed.length === 0) return 'ok'
  if (!brand) return 'unknown'
  const isAllowed = allowed.some(
    name => brand.startsWith(name) || (brand.length >= CUT_NAME_LENGTH && name.startsWith(brand)),
  )
  return isAllowed ? 'ok' : 'mismatch'
}

/** Notes a card of a brand that the method does not allow. */
export function recordCardBrandMismatch(
  paymentMethod: Pick<PaymentMethodRecord, 'name'>,
  card: { card_institution_name?: string | null; card_nsu?: string | null },
  value: number,
  outcome: string,
  iduserpermission: string | null = null,
): Promise<string> {
  return registerSuspiciousAction('card-brand-mismatch', {
    paymentmethod_name: paymentMethod.name,
    card_name: card.card_institution_name,
    card_nsu: card.card_nsu,
    value,
    outcome,
    iduserpermission,
  })
}
