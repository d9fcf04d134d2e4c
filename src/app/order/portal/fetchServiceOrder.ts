/*
 * Loads a service order from the Portal in the name of the logged user and, when one is given, of
 * a supervisor. The password digests come from the local user table, so they are read before the
 * request goes out. The answer is checked loosely: apart from the id, fields that do not fit
 * mostly fall back to null or to an empty list instead of failing the call. The caller gets the
 * order, null, or an error worded for the operator.
 */
import * as v from 'valibot'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { getPasswordDigest } from '@/helper/Function/findUsers'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { parseNumber } from '@/helper/Function/numbers'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { Amount, FilledText, OptionalText, read } from '@/sync/client/answerShapes'
import { server } from '@/sync/client/PortalClient'
import { isPortalMessage } from '@/sync/client/portalRefusal'
import type { WholeServiceOrder } from '@/type/orders'

const LOAD_LIMIT_MS = 20_000

/**
 * A unit price that is missing or unreadable becomes NaN, not 0, so it can be told from a price
 * that really is zero. No number check follows, so NaN passes the shape and reaches the caller.
 */
const ItemShape = v.object({
  idserviceorderitem: OptionalText,
  idproduct: OptionalText,
  sequential: Amount,
  productname: OptionalText,
  productreference: OptionalText,
  itemkind: OptionalText,
  quantity: Amount,
  unitprice: v.pipe(
    v.optional(v.unknown(), null),
    v.transform(value => parseNumber(value) ?? Number.NaN),
  ),
  totaldiscount: Amount,
  totalsurcharge: Amount,
  totalitem: Amount,
})

/** Whatever has an id is reserved by now, and is answered so that it can be released: its items are judged later. */
const OrderShape = v.object({
  idserviceorder: FilledText,
  code: v.fallback(v.nullish(v.union([v.string(), v.number()]), null), null),
  customername: v.fallback(OptionalText, null),
  customeritemdescription: v.fallback(OptionalText, null),
  totalserviceorder: Amount,
  iduserseller: v.fallback(OptionalText, null),
  usersellername: v.fallback(OptionalText, null),
  customer: v.fallback(
    v.nullable(
      v.object({ idcustomer: OptionalText, name: OptionalText, cpfcnpj: OptionalText, persontype: OptionalText }),
    ),
    null,
  ),
  items: v.fallback(v.array(ItemShape), () => []),
})

/** Asks for a service order, which reserves it for this terminal. Null while the same request is under way. */
export async function fetchServiceOrder(code: number, supervisorId: string | null): Promise<WholeServiceOrder | null> {
  const iduser = getLoggedUser()?.iduser
  const readPassword = async (id: string) => getPasswordDigest(await db.user.get(id))
  // Without a logged user both iduser and password are undefined. The supervisor's two fields are
  // added only together, and only when an id was given.
  const fields = {
    code,
    iduser,
    password: iduser && (await readPassword(iduser)),
    ...(supervisorId && { idusersupervisor: supervisorId, passwordsupervisor: await readPassword(supervisorId) }),
  }
  const answer = await server.post('serviceorder/load', fields, { timeout: LOAD_LIMIT_MS }).catch(error => {
    // A refusal in the Portal's own words is passed on as it is; only other failures are reported
    // and reworded.
    if (isPortalMessage(error)) throw error
    reportCaughtError('medium', 'service-order', `Falha ao carregar a OS ${code}: ${getErrorMessage(error)}`, error)
    throw new Error('Não foi possível consultar a OS no Portal. Verifique a conexão com a internet e tente novamente.')
  })
  if (answer === true) return null
  const order = read(OrderShape, answer.data?.serviceorder, 'O Portal não devolveu os dados da OS. Tente novamente.')
  // The code that was asked for stands in when the Portal's is null, empty or 0: asked for 57 and
  // answered null, the order carries 57.
  return { ...order, code: order.code || code }
}
