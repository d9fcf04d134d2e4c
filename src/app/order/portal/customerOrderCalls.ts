/** What the terminal asks the Portal about customer orders. Failures are thrown in the operator's words. */

import * as v from 'valibot'
import { getErrorMessage } from '@/helper/Function/errors'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { parseNumber } from '@/helper/Function/numbers'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { Figure, FilledText, OptionalText, read, Text } from '@/sync/client/answerShapes'
import { type PortalFields, server } from '@/sync/client/PortalClient'
import { isPortalMessage } from '@/sync/client/portalRefusal'
import { INCOMPLETE_ANSWER } from '@/sync/client/requireAnswer'
import type { CustomerOrder } from '@/type/orders'

const LIMIT_MS = 20_000

/**
 * A text that is null or absent becomes '', so a reader of these fields needs no null check.
 */
const Words = v.nullish(Text, '')
const ProductShape = v.object({
  productname: Words,
  quantity: v.pipe(v.optional(v.unknown(), null), v.transform(parseNumber)),
  saleunit: OptionalText,
})
/**
 * A null or absent product list becomes an empty one, and such a balance becomes 0. The id has no
 * default here, because the later calls for an order name it by that id.
 */
const OrderShape = v.object({
  idcustomerorder: FilledText,
  code: Words,
  customername: Words,
  customerphone: Words,
  forecastdate: Words,
  forecasttime: Words,
  note: Words,
  products: v.nullish(v.array(ProductShape), () => []),
  productsummary: Words,
  balance: v.nullish(Figure, 0),
})

/**
 * The one way to the Portal for the calls below. It resolves only with the data of an answer that
 * carries the Portal's time; every other outcome is thrown, so callers need not look at the raw
 * answer.
 */
async function customerOrderPost(action: string, fields: PortalFields): Promise<Record<string, unknown>> {
  const path = `customerorder/${action}`
  const answer = await server.post(path, fields, { timeout: LIMIT_MS }).catch(error => {
    // The Portal's own refusal goes to the operator unchanged and unreported. Any other failure is
    // reported with its technical text and replaced by a message about the connection.
    if (isPortalMessage(error)) throw error
    reportCaughtError('medium', 'customer-order', `Falha em ${path}: ${getErrorMessage(error)}`, error)
    throw new Error('Não foi possível falar com o Portal. Verifique a conexão com a internet e tente novamente.')
  })
  // True stands for an equal request that is still under way. It carries no data, so it has to be
  // sorted out before the answer's fields are read.
  if (answer === true) throw new Error('Já existe uma consulta em andamento. Aguarde alguns segundos e tente de novo.')
  // Without the Portal's time it is a page that some box on the way put in.
  if (!answer.data?.time) throw new Error(INCOMPLETE_ANSWER)
  return answer.data
}

function readOrder(answer: Record<string, unknown>): CustomerOrder {
  return read(OrderShape, answer.customerorder, 'O Portal não devolveu os dados da encomenda. Tente novamente.')
}

/**
 * Adds who is acting to the calls that create an order, take a deposit or cancel. The user's
 * fields come after the spread, so they replace any iduser or username given by the caller.
 */
function withOperator(fields: PortalFields): PortalFields {
  const user = getLoggedUser()
  // A user without an iduser goes by the reference. With nobody logged in both fields are
  // undefined, and the call is made all the same.
  return { ...fields, iduser: user?.iduser ?? user?.reference, username: user?.name }
}

export async function listCustomerOrders(q: string): Promise<CustomerOrder[]> {
  // Only open orders are asked for, narrowed by the search text in q.
  const { customerorders } = await customerOrderPost('list', { status: 'open', q })
  // An answer without the list counts as no orders found, whereas a single order that does not fit
  // the shape fails the whole reading.
  return read(v.array(OrderShape), customerorders ?? [])
}

export async function fetchCustomerOrder(idcustomerorder: string): Promise<CustomerOrder> {
  return readOrder(await customerOrderPost('get', { idcustomerorder }))
}

export async function postCustomerOrder(fields: PortalFields): Promise<CustomerOrder> {
  return readOrder(await customerOrderPost('create', withOperator(fields)))
}

export async function postDeposit(fields: PortalFields): Promise<CustomerOrder> {
  return readOrder(await customerOrderPost('deposit', withOperator(fields)))
}

export async function postCancellation(fields: PortalFields): Promise<void> {
  // The answer's content is not read: that the call did not throw is all the caller learns.
  await customerOrderPost('cancel', withOperator(fields))
}

/** Holds the order for this terminal, so that its deposit pays no other sale. */
export async function reserveCustomerOrder(code: number): Promise<CustomerOrder> {
  return readOrder(await customerOrderPost('reserve', { code }))
}

/** False when the Portal did not take it back; the operator is not told. */
export async function releaseCustomerOrderReservation(idcustomerorder: string): Promise<boolean> {
  try {
    await customerOrderPost('release', { idcustomerorder })
    return true
  } catch (error) {
    const text = `Falha ao liberar a reserva da encomenda ${idcustomerorder}: ${getErrorMessage(error)}`
    // Refusals by the Portal are recorded here, since customerOrderPost passes them on without a
    // report.
    reportCaughtError('low', 'customer-order', text, error)
    return false
  }
}
