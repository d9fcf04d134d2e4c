import { db } from '@/helper/Database/database'
import { parsePortalFlag } from '@/order/rules/orderSettings'
import { getUpdateStamp } from '@/order/rules/preSaleBill'
import { toCents } from '@/sale/totals/splitCents'
import type { PortalFields, PortalOptions } from '@/sync/client/PortalClient'
import type { PreSaleRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { getCachedPreSale } from './preSaleCache'
import { fetchPreSale, fetchPreSaleItems, postPreSaleChange } from './preSaleCalls'
import { isPreSaleConflict } from './preSaleFailures'

interface PreSaleWrite extends PortalFields {
  data: Partial<PreSale> & { products?: SaleProduct[]; payments?: SalePayment[] }
}

/**
 * Repeats a write that was refused for its stamp, when nothing in the presale differs from what was read or is being
 * written: a table's call and the gate's mark change the stamp too, and so did this write if its answer was lost. Throws
 * the refusal when somebody else's change is at stake.
 */
export async function postUnderNewStamp(
  refusal: unknown,
  known: PreSale,
  request: PreSaleWrite,
  options: PortalOptions,
): Promise<Pick<PreSale, 'update'>> {
  if (!isPreSaleConflict(refusal)) throw refusal
  // The stamp first: what is written after it refuses the write again.
  const listed = await fetchPreSale(known, options)
  if (!listed || !hasSameFields(listed, known, request.data)) throw refusal
  const post = () => postPreSaleChange('/presale/update', { ...request, lastUpdate: getUpdateStamp(listed) }, options)
  const { products, payments } = request.data
  // The waiter's pad overwrites no lines: another waiter may serve the same table.
  if (!products) return post()
  const { productList, paymentList } = await fetchPreSaleItems(known, options)
  const copy = await getCachedPreSale(known.idpresale)
  // A later reading may hold lines that the sale has not.
  const lastRead = (copy?.itemsUpdate ?? null) === (known.update ?? null) ? copy : null
  const isUnchanged =
    (isEqual(productList, lastRead?.productList, describeLine) ||
      (isEqual(productList, products, describeLine) &&
        holdsAddedLines(productList, products, lastRead?.productList))) &&
    (isEqual(paymentList, payments, describePayment) ||
      (lastRead !== null && (await isPaidHereOnly(paymentList, payments ?? [], lastRead))))
  if (!isUnchanged) throw refusal
  return post()
}

const TEXTS = ['note', 'customercpfcnpj', 'customername', 'customerphone', 'iduserseller', 'place'] as const

function hasSameFields(listed: PreSale, known: PreSale, written: Partial<PreSale>): boolean {
  const isText = (field: keyof PreSale, other: Partial<PreSale>) => (listed[field] || '') === (other[field] || '')
  const isFlag = (field: keyof PreSale, other: Partial<PreSale>) =>
    parsePortalFlag(listed[field]) === parsePortalFlag(other[field])
  return (
    isText('identificator', known) &&
    isText('status', known) &&
    isFlag('surchargewaived', known) &&
    (isFlag('priority', known) || isFlag('priority', written)) &&
    TEXTS.every(field => isText(field, known) || isText(field, written))
  )
}

/** Without promotions and the service fee: the payment gives them anew. */
const describeLine = (line: SaleProduct) => [
  line.idproduct ?? line.product_code,
  line.quantity,
  line.price,
  toCents(line.total_discount),
  toCents(line.total_surcharge) - toCents(line.prorated_service_fee),
  Boolean(line.cancelled),
  line.note || null,
  line.complements ?? null,
]
const describePayment = ({ idpaymentmethod, value, card_nsu, idcashierpayment }: SalePayment) => [
  idpaymentmethod,
  value,
  card_nsu || null,
  idcashierpayment || null,
]

/**
 * Whether nobody else has taken money for the presale, or given any back, since it was read. An earlier write of this sale may
 * have reached the Portal without an answer.
 */
async function isPaidHereOnly(onPortal: SalePayment[], written: SalePayment[], lastRead: PreSaleRecord) {
  const read = (lastRead.paymentList ?? []) as SalePayment[]
  const isIn = (list: readonly SalePayment[]) => {
    const signs = list.map(payment => JSON.stringify(describePayment(payment)))
    return (payment: SalePayment) => {
      const index = signs.indexOf(JSON.stringify(describePayment(payment)))
      if (index >= 0) signs.splice(index, 1)
      return index >= 0
    }
  }
  const not = (test: (payment: SalePayment) => boolean) => (payment: SalePayment) => !test(payment)
  const added = onPortal.filter(not(isIn(read))).filter(not(isIn(written)))
  const gone = read.filter(not(isIn(onPortal)))
  const own = new Set(await db.cashiercontrol.toCollection().primaryKeys())
  return (
    !gone.some(isIn(written)) && added.every(({ idcashiercontrol }) => idcashiercontrol && own.has(idcashiercontrol))
  )
}

/** Whether two lists have the same rows, in any order. */
function isEqual<Row>(
  rows: readonly Row[],
  others: readonly object[] | null | undefined,
  describe: (row: Row) => unknown[],
): boolean {
  const sign = (list: readonly Row[]) => JSON.stringify(list.map(row => JSON.stringify(describe(row))).sort())
  return Boolean(others) && sign(others as readonly Row[]) === sign(rows)
}

/**
 * Whether the Portal has what was added here. One more of the same may be a waiter's: taken for this checkout's, two
 * beers would become one.
 */
function holdsAddedLines(
  onPortal: readonly SaleProduct[],
  written: readonly SaleProduct[],
  read: readonly object[] | null | undefined,
): boolean {
  const known = new Map(((read ?? []) as SaleProduct[]).map(line => [line.internal_uuid, line.quantity]))
  const held = new Set(onPortal.map(line => line.internal_uuid))
  return written.every(({ internal_uuid, quantity }) => {
    const before = known.get(internal_uuid)
    return before === undefined ? held.has(internal_uuid) : quantity <= before
  })
}
