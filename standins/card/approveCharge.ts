/** What the terminal asks the card machine to charge. */
export type ChargeRequest = {
  value: number
  installments: number
  /** The payment method's type, as "credit-card". */
  type: string
  /** The client that the terminal believes to talk to. */
  model: string
  /** The coupon of a charge that waits for its sale to be stored. */
  coupon: string | null
}

export type CardResult = Record<string, unknown> & { card_nsu: string }

const CARDS = {
  'debit-card': { card_modality: '01', card_brand: 'MODELO DEBITO', card_number: '501234******7788' },
  'credit-card': { card_modality: '02', card_brand: 'MODELO CREDITO', card_number: '412345******1122' },
  voucher: { card_modality: '03', card_brand: 'MODELO REFEICAO', card_number: '606060******3344' },
}

/** An approved charge as a TEF client returns it, with both receipts. */
export function approveCharge(charge: ChargeRequest, number: number, now = new Date()): CardResult {
  const card = charge.type in CARDS ? CARDS[charge.type as keyof typeof CARDS] : null
  const [year, month, day] = [now.getFullYear(), now.getMonth() + 1, now.getDate()].map(part =>
    String(part).padStart(2, '0'),
  )
  const card_receipt_time = now.toTimeString().slice(0, 8)
  const card_nsu = String(number).padStart(9, '0')
  const card_authorization_code = String((number * 7331) % 1_000_000).padStart(6, '0')
  const amount = `R$ ${charge.value.toFixed(2).replace('.', ',')}`
  const receipt = (title: string) =>
    [
      'REDE MODELO',
      title,
      `${card?.card_brand ?? 'PIX'} ${card?.card_number ?? ''}`.trim(),
      `VALOR: ${amount}${charge.installments > 1 ? ` EM ${charge.installments} PARCELAS` : ''}`,
      `${day}/${month}/${year} ${card_receipt_time}`,
      `NSU ${card_nsu}  AUT ${card_authorization_code}`,
    ].join('\n')

  return {
    card_nsu,
    card_authorization_code,
    card_acquirer: 'REDE MODELO',
    card_receipt_date: charge.model === 'sitef' ? `${day}/${month}/${year}` : `${year}-${month}-${day}`,
    card_receipt_time,
    customer_print: receipt('VIA DO CLIENTE'),
    store_print: receipt('VIA DO ESTABELECIMENTO'),
    control_code: card_nsu,
    ...(card && {
      ...card,
      card_bin: card.card_number.slice(0, 6),
      card_institution_name: card.card_brand,
      card_installments: charge.installments,
    }),
  }
}
