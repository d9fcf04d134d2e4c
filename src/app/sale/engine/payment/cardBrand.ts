import type { PaymentMethodRecord } from '@/type/database'

/** Compares a card's brand with those that the method allows. */
export function matchAllowedCardBrand(
  _paymentMethod: Pick<PaymentMethodRecord, 'allowedcardbrands'>,
  _brand: string | null | undefined,
): 'ok' | 'unknown' | 'mismatch' {
  throw new Error('matchAllowedCardBrand is not filled in yet')
}

/** Notes a card of a brand that the method does not allow; gives the record's id. */
export function recordCardBrandMismatch(
  _paymentMethod: Pick<PaymentMethodRecord, 'name'>,
  _card: { card_institution_name?: string | null; card_nsu?: string | null },
  _value: number,
  _outcome: string,
  _iduserpermission: string | null = null,
): Promise<string | null> {
  throw new Error('recordCardBrandMismatch is not filled in yet')
}
