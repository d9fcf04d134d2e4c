const FIELDS = [
  'tefmodel',
  'card_acquirer',
  'card_nsu',
  'card_authorization_code',
  'card_brand',
  'card_number',
  'card_bin',
  'card_receipt_date',
  'card_receipt_time',
  'control_code',
] as const

/** What tells of a charge in the TEF client's answer, in the sale's payment and in the stored one. */
export interface CardCharge {
  /** The client that made the charge. */
  tefmodel?: string | null
  card_acquirer?: string | null
  /** A Pix may have none. */
  card_nsu?: string | null
  card_authorization_code?: string | null
  card_brand?: string | null
  /** Masked. */
  card_number?: string | null
  /** The card's first six digits. */
  card_bin?: string | null
  /** Date and time as the TEF client writes them; each client has its own form. */
  card_receipt_date?: string | null
  card_receipt_time?: string | null
  /** Some TEF clients reverse a charge by it. */
  control_code?: string | null
}

export function copyCharge(record: CardCharge): CardCharge {
  return Object.fromEntries(FIELDS.map(field => [field, record[field]]))
}

const asText = (value: unknown) => String(value ?? '').trim()

/** Whether both records tell of the same charge. Not each of them knows all of it. */
export function isSameCharge(one: CardCharge, other: CardCharge): boolean {
  const [nsu, otherNsu] = [asText(one.card_nsu), asText(other.card_nsu)]
  // Cash has no number either.
  if (nsu !== otherNsu || (!nsu && !(one.tefmodel && other.tefmodel))) return false
  return (['tefmodel', 'card_authorization_code', 'card_receipt_date', 'card_receipt_time'] as const).every(field => {
    const [text, otherText] = [asText(one[field]), asText(other[field])]
    return !text || !otherText || text === otherText
  })
}
