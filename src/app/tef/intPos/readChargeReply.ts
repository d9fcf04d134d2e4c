import type { TefCardResult } from '@/tef/TefCardResult'
import type { IntPosModel } from './intPosDialects'
import { readIntPosField } from './intPosMessage'

/** The card of an approved reply; a date or time that it lacks stays empty. */
export function readChargeReply(model: IntPosModel, reply: string): TefCardResult {
  const read = (key: string) => readIntPosField(reply, key)
  let card_bin = read('010-004')
  let card_number = read('740-000')
  // Scope hides the card's first digits, but prints them on its short receipt.
  if (model === 'scope' && Number(card_bin) === 0 && read('711-001').length > 6) {
    card_bin = (read('711-001').split(/ +/)[1] ?? '').slice(0, 6)
  }
  if (model === 'scope' && card_bin && /^0{6}./.test(card_number)) card_number = card_bin + card_number.slice(6)
  return {
    card_acquirer: read('010-000'),
    card_bin,
    card_number,
    card_nsu: read('012-000'),
    card_authorization_code: read('013-000'),
    card_brand: read('040-000'),
    customer_print: read('713'),
    store_print: read('715'),
    card_receipt_date: read('022-000').replace(/^(\d\d)(\d\d)(\d{4})$/, '$3-$2-$1'),
    card_receipt_time: read('023-000').replace(/^(\d\d)(\d\d)(\d\d)$/, '$1:$2:$3'),
  }
}
