import { dialogShow } from '@/core/slices/dialogQueue'
import { HelperDiagnostic } from '@/core/slices/HelperDiagnostic'
import type { AppThunk } from '@/core/store'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { nameComanda, warnOfSecondCharge, warnOfSecondPayment } from '@/order/portal/chargedTwice'
import {
  forgetCachedPreSale,
  getCachedPreSale,
  markPreSaleConsumedOffline,
  updateCachedPreSale,
} from '@/order/portal/preSaleCache'
import { fetchComanda, IN_BACKGROUND, postPreSaleChange } from '@/order/portal/preSaleCalls'
import { isPortalOutOfReach, reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { isRefusal, type KitchenOrder } from '@/order/production/kitchenOrders'
import { sendKitchenOrder } from '@/order/production/sendKitchenOrder'
import { compareComanda, getBase, isUntouched } from '@/order/rules/compareComanda'
import { withSerializedPizzaSnapshot } from '@/order/rules/pizzaSnapshotText'
import { getPreSaleType, getShareOfBill, type getUpdateStamp } from '@/order/rules/preSaleBill'
import { releaseGuests } from '@/order/ticketGate/releaseGuests'
import { noteClosing } from '@/sync/upload/reconcileOfflinePresales'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { PRESALETYPE_ERP } from '@/type/sale'
import { readPreSaleOrder } from './readPreSaleOrder'

type Share = ReturnType<typeof getShareOfBill>

interface Closing {
  preSale: PreSale
  billed: Share
  order: KitchenOrder | undefined
  wasClosedBefore: boolean
}

/** What was ordered and paid elsewhere while the guest was paying here, and the stamp under which it was read. */
interface LateOrder extends ReturnType<typeof compareComanda> {
  /** All that was paid for it, as the Portal has it now. */
  paymentList: SalePayment[]
  lastUpdate: ReturnType<typeof getUpdateStamp>
}

/** No presale of a registered sale can be charged again, even when the Portal never hears of it; its guest may leave. */
export function closePaidPreSales(preSales: readonly PreSale[], iddocument: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sale = getState().SceneSale
    const closings: Closing[] = []
    for (const preSale of preSales) {
      // After a power cut the same sale closes them again, and may find them ended by itself.
      const wasClosedBefore = (await getCachedPreSale(preSale.idpresale))?.consumedByDocument === iddocument
      const order = wasClosedBefore ? undefined : await dispatch(readPreSaleOrder(preSale, iddocument))
      await markPreSaleConsumedOffline(preSale, iddocument)
      closings.push({ preSale, billed: getShareOfBill(sale, preSale), order, wasClosedBefore })
    }
    for (const closing of closings) {
      noteClosing(closing.preSale, dispatch(closeOnPortal(closing)))
      void dispatch(releaseGuests(closing.preSale, closing.billed.lines))
    }
  }
}

/** Deletes the presale, or leaves in it only what was not charged. What fails is settled by the next reconciliation. */
function closeOnPortal({ preSale, billed, order, wasClosedBefore }: Closing): AppThunk<Promise<void>> {
  return async dispatch => {
    const { idpresale, presaletype } = preSale
    if (order && !(await dispatch(tellKitchen(order)))) return dispatch(notePortalIsSilent())
    const late = await findLateOrder(preSale, billed)
    if (late === 'unknown') return dispatch(notePortalIsSilent())
    if (late === 'gone' || !late?.lines.added.length) {
      // The reconciliation tells only what was paid after this.
      const known = late && late !== 'gone' ? { paymentList: late.paymentList } : {}
      await updateCachedPreSale(idpresale, { isEndKnown: true, ...known })
    }
    if (late === 'gone' && wasClosedBefore) return
    if (late === 'gone') return void dispatch(warnOfSecondCharge(preSale))
    const isKept = late !== null && late.lines.added.length > 0
    let isDone = false
    try {
      if (isKept) {
        const data = { products: late.lines.added.map(withSerializedPizzaSnapshot), payments: late.payments.added }
        await postPreSaleChange('/presale/update', { idpresale, presaletype, lastUpdate: late.lastUpdate, data })
      } else {
        await postPreSaleChange('/presale/delete', { idpresale, presaletype })
      }
      await forgetCachedPreSale(idpresale)
      isDone = true
    } catch (error) {
      reportPreSaleFailure('Erro ao remover pré-venda', error)
      if (isPortalOutOfReach(error)) dispatch(notePortalIsSilent())
    }
    if (isKept) dispatch(warnOfLateOrder(preSale, late.lines.added, isDone))
    else if (late?.payments.added.length) void dispatch(warnOfSecondPayment(preSale, late.payments.added))
    if (late?.payments.removed.length) dispatch(warnOfReturnedPayment(preSale, late.payments.removed))
    if (late?.lines.removed.length) dispatch(warnOfRemovedLines(preSale, late.lines.removed))
  }
}

/** Once the Portal is found to answer again, the presales that were paid meanwhile are closed there. */
function notePortalIsSilent(): AppThunk<void> {
  return dispatch => {
    dispatch(HelperDiagnostic.updateReducer({ statusServer: false }))
  }
}

/** False while the Portal is out of reach: closed before that, the presale would take along what nobody has made. */
function tellKitchen(order: KitchenOrder): AppThunk<Promise<boolean>> {
  return async dispatch => {
    try {
      await dispatch(sendKitchenOrder(order))
      return true
    } catch (error) {
      reportPreSaleFailure('Erro ao enviar pedido ao preparo', error)
      return isRefusal(error)
    }
  }
}

/**
 * Unknown while the line is down. Deleted unseen when it is back, the comanda would take along what was ordered meanwhile;
 * the reconciliation tells the Portal under which stamp it was paid. Null too when the Portal refuses to tell.
 */
async function findLateOrder(preSale: PreSale, billed: Share): Promise<LateOrder | 'unknown' | 'gone' | null> {
  if (getPreSaleType(preSale) === PRESALETYPE_ERP) return null
  try {
    const lastRead = await getCachedPreSale(preSale.idpresale)
    if (!lastRead?.productList) return null
    const there = await fetchComanda(preSale, IN_BACKGROUND)
    if (!there) return 'gone'
    const others = compareComanda(getBase(lastRead), billed, there)
    return isUntouched(others) ? null : { ...others, paymentList: there.payments, lastUpdate: there.lastUpdate }
  } catch (error) {
    reportPreSaleFailure('Erro ao conferir pré-venda paga', error)
    return isPortalOutOfReach(error) ? 'unknown' : null
  }
}

function warnOfReturnedPayment(preSale: PreSale, payments: readonly SalePayment[]): AppThunk<void> {
  return dispatch => {
    const amount = formatMoney(sumBy(payments, ({ value }) => value))
    const text = `Outro caixa devolveu ao cliente ${amount} que já estavam pagos n${dispatch(nameComanda(preSale))} e que esta venda contou. Cobre esse valor.`
    dispatch(dialogShow({ title: 'Atenção', text: escapeHtml(text) }))
  }
}

const listLines = (lines: readonly SaleProduct[]) =>
  lines.map(line => `${line.quantity.toLocaleString('pt-BR')} x ${line.product_name}`)

function warnOfRemovedLines(preSale: PreSale, lines: readonly SaleProduct[]): AppThunk {
  return dispatch => {
    const text = [
      `Estes itens foram retirados d${dispatch(nameComanda(preSale))} durante o pagamento, e a venda já os cobrou:`,
      ...listLines(lines),
      '',
      'Devolva o valor deles ao cliente.',
    ]
    dispatch(dialogShow({ title: 'Itens retirados', text: text.map(escapeHtml).join('<br>') }))
  }
}

function warnOfLateOrder(preSale: PreSale, lines: readonly SaleProduct[], isKept: boolean): AppThunk {
  return dispatch => {
    const name = dispatch(nameComanda(preSale))
    const text = [
      `Estes itens foram lançados n${name} durante o pagamento e não entraram na venda:`,
      ...listLines(lines),
      '',
      isKept ? `Só eles ficaram n${name}, para cobrar.` : 'Cobre-os em uma nova venda.',
    ]
    dispatch(dialogShow({ title: 'Itens não cobrados', text: text.map(escapeHtml).join('<br>') }))
  }
}
