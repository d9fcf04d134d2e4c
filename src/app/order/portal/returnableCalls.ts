/** The Portal's book of returnable packaging. Nothing is sent twice: a repeat would book the bottles again. */

import * as v from 'valibot'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { Amount, Figure, OptionalText, read, Text } from '@/sync/client/answerShapes'
import { type PortalFields, server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { ReturnableLine, ReturnableRecord } from '@/type/orders'
import type { ReturnableProduct } from '@/type/SceneSale'

/** The longest that a sale waits for its voucher. */
const VOUCHER_LIMIT_MS = 8_000

export const HISTORY_FAILURE = 'Não foi possível carregar o histórico de movimentações.'

/** Loose, because a hand-back sends the records as they came. */
const Records = v.array(
  v.looseObject({
    idreturnablecontrol: Text,
    sequential: Text,
    movetype: OptionalText,
    created: OptionalText,
    plucode: OptionalText,
    productname: OptionalText,
    quantity: Figure,
    used: Amount,
    returned: Amount,
    note: OptionalText,
  }),
)

/** Loose, because the sale's document carries them back to the Portal. */
const VoucherProducts = v.array(
  v.looseObject({ sequential: Text, idproduct: Text, quantity: Figure, used: Amount, returned: Amount, price: Figure }),
)

async function ask(method: 'get' | 'post', action: string, fields: PortalFields) {
  return requireAnswer(await server[method](`/returnablecontrol/${action}`, fields, { redundance: false })).data
}

/** Answers the receipt's number. */
export async function postReturnableReceipt(lines: readonly ReturnableLine[]): Promise<string> {
  const products = lines.map(({ product, quantity, note }) => ({ idproduct: product.idproduct, quantity, note }))
  const { sequential } = await ask('post', 'save', { movetype: 'in', iduser: getLoggedUser()?.iduser, products })
  return read(Text, sequential || null, 'Não foi possível identificar o sequencial da operação.')
}

export async function fetchReturnableReceipt(sequential: string): Promise<ReturnableRecord[]> {
  return read(Records, (await ask('get', 'search', { sequential })).products)
}

/** The same records, as a sale needs them to take the voucher off. */
export async function fetchReturnableVoucher(sequential: string): Promise<ReturnableProduct[]> {
  const { data } = requireAnswer(
    await server.get('/returnablecontrol/search', { sequential }, { timeout: VOUCHER_LIMIT_MS }),
  )
  return read(VoucherProducts, data.products)
}

export async function postReturnableHandBack(products: readonly ReturnableRecord[]): Promise<void> {
  await ask('post', 'return', { iduser: getLoggedUser()?.iduser, products })
}

export async function fetchReturnableHistory(date: string): Promise<ReturnableRecord[]> {
  return read(Records, (await ask('get', 'history', { date })).history, HISTORY_FAILURE)
}

export async function postReturnableDeletion(idreturnablecontrol: string): Promise<void> {
  await ask('post', 'delete', { idreturnablecontrol })
}
