/*
 * Finds the payment method for a card whose kind became known only on the PinPad. The modality
 * gives a type, the list is cut down to card methods of that type, and vouchers are narrowed
 * further by the acquirer's name. One survivor is resolved, several are left as an open choice,
 * and none leaves just the type, which getPaymentTypeOverride can pass on. canOfferInstallments
 * uses the same list of card methods.
 */
import { removeAccents } from '@/helper/Function/text'
import type { PaymentMethodRecord } from '@/type/database'
import type { TefCardResult } from './TefCardResult'

const CARD_TYPES = { '01': 'debit-card', '02': 'credit-card', '03': 'voucher' } as const
type CardType = (typeof CARD_TYPES)[keyof typeof CARD_TYPES]

/** Under which method a card that the PinPad identified is recorded. */
export type CardMethodResolution = { type: CardType | null } & (
  | { status: 'resolved'; paymentMethod: PaymentMethodRecord }
  | { status: 'ambiguous'; candidates: PaymentMethodRecord[] }
  | { status: 'unresolved' }
)

export function resolvePaymentMethodByCardModality(
  paymentMethodList: readonly PaymentMethodRecord[],
  identifyingMethod: PaymentMethodRecord,
  cardResult: TefCardResult,
): CardMethodResolution {
  // Only the first two characters count: ' 0300' becomes '03', a voucher. A missing modality
  // becomes '' and has no type.
  const modality = String(cardResult.card_modality ?? '')
    .trim()
    .slice(0, 2)
  const type = modality in CARD_TYPES ? CARD_TYPES[modality as keyof typeof CARD_TYPES] : null
  // An unknown type filters nothing out, so the card methods of all types remain as candidates.
  const ofType = findCardMethods(paymentMethodList, identifyingMethod).filter(method => !type || method.type === type)
  const candidates = type === 'voucher' ? narrowVouchers(ofType, cardResult.card_acquirer) : ofType
  const [paymentMethod] = candidates
  if (!paymentMethod) return { status: 'unresolved', type }
  return candidates.length === 1
    ? { status: 'resolved', paymentMethod, type }
    : { status: 'ambiguous', candidates, type }
}

/** The type to record when no method was found for the card. */
export function getPaymentTypeOverride(
  resolution: CardMethodResolution,
  chosenMethod: PaymentMethodRecord | null | undefined,
): CardType | undefined {
  // A chosen method makes the override needless; an unknown type gives undefined as well, never
  // null.
  return chosenMethod ? undefined : (resolution.type ?? undefined)
}

/** Whether the customer may be offered installments on the PinPad. */
export function canOfferInstallments(
  paymentMethodList: readonly PaymentMethodRecord[],
  identifyingMethod: PaymentMethodRecord,
): boolean {
  const credit = findCardMethods(paymentMethodList, identifyingMethod).filter(({ type }) => type === 'credit-card')
  // Without a credit method in the list, the identifying method's own installments decide.
  const methods = credit.length ? credit : [identifyingMethod]
  return methods.some(({ installments }) => Number(installments) > 1)
}

function findCardMethods(methods: readonly PaymentMethodRecord[], identifying: PaymentMethodRecord) {
  // Leaves out the identifying method and others like it, since they name no kind of card. If the
  // identifying method has no TEF model, methods of any model qualify.
  return methods.filter(
    method =>
      method.idpaymentmethod !== identifying.idpaymentmethod &&
      !method.identifybycard &&
      Boolean(method.tefmodel) &&
      (!identifying.tefmodel || method.tefmodel === identifying.tefmodel) &&
      Object.values(CARD_TYPES).includes(method.type as CardType),
  )
}

/** A meal card and a food card differ only by the acquirer's name. */
function narrowVouchers(candidates: PaymentMethodRecord[], acquirer: string | null | undefined): PaymentMethodRecord[] {
  if (candidates.length < 2) return candidates
  const plain = (text: string | null | undefined) => removeAccents(text ?? '').toUpperCase()
  const name = plain(acquirer)
  // 'RESTAURANTE' gives the key 'REFEI', which is found in 'Vale Refeição' once accents and case
  // are levelled.
  const key = /REFEI|RESTAUR/.test(name) ? 'REFEI' : name.includes('ALIMENT') ? 'ALIMENT' : null
  const named = key ? candidates.filter(method => plain(method.name).includes(key)) : []
  // Narrows only on a single match; with none or several, the full list stays, so a vague name
  // never drops a method.
  return named.length === 1 ? named : candidates
}
