import { compareComanda, getBase, isUntouched } from '@/order/rules/compareComanda'
import { parsePortalFlag } from '@/order/rules/orderSettings'
import { toCents } from '@/sale/totals/splitCents'
import type { PortalFields } from '@/sync/client/PortalClient'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { getCachedPreSale } from './preSaleCache'
import { fetchComanda, IN_BACKGROUND, postPreSaleChange } from './preSaleCalls'
import { isPreSaleConflict } from './preSaleFailures'

interface PreSaleWrite extends PortalFields {
  data: Partial<PreSale> & { products?: SaleProduct[]; payments?: SalePayment[] }
}

/**
 * Repeats a write that was refused for its stamp, when nobody else has changed anything: a table's call and the gate's mark
 * change the stamp too, and so did this write if its answer was lost. Throws the refusal when somebody else's change is at
 * stake.
 */
export async function postUnderNewStamp(
  refusal: unknown,
  known: PreSale,
  request: PreSaleWrite,
): Promise<Pick<PreSale, 'update'>> {
  if (!isPreSaleConflict(refusal)) throw refusal
  const there = await fetchComanda(known, IN_BACKGROUND)
  if (!there || !hasSameFields(there.listed, known, request.data)) throw refusal
  const { products, payments = [] } = request.data
  // The waiter's pad overwrites no lines: another waiter may serve the same table.
  if (products) {
    const copy = await getCachedPreSale(known.idpresale)
    // A later reading may hold lines that the sale has not.
    const isRead = copy && (copy.itemsUpdate ?? null) === (known.update ?? null)
    const base = getBase(isRead ? copy : { productList: products, paymentList: payments })
    const here = { lines: withoutRaises(products, base.lines), payments }
    if (!isUntouched(compareComanda(base, here, there, describeLine))) throw refusal
  }
  return postPreSaleChange('/presale/update', { ...request, lastUpdate: there.lastUpdate })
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

/** Another price, discount or note makes it another line. Promotions and the service fee don't: the payment gives them anew. */
const describeLine = (line: SaleProduct) =>
  JSON.stringify([
    line.internal_uuid,
    line.price,
    toCents(line.total_discount),
    toCents(line.total_surcharge) - toCents(line.prorated_service_fee),
    line.note || null,
    line.complements ?? null,
  ])

/** One more in an old line may be a waiter's: taken for this checkout's, two beers would become one. */
function withoutRaises(lines: readonly SaleProduct[], base: readonly SaleProduct[]): SaleProduct[] {
  const before = new Map(base.map(line => [line.internal_uuid, line.quantity]))
  return lines.map(line => ({
    ...line,
    quantity: Math.min(line.quantity, before.get(line.internal_uuid) ?? line.quantity),
  }))
}
