import { navigateTo } from '@/core/history'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { DialogButton } from '@/core/slices/HelperDialog'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import {
  countOrdersWithoutSale,
  DELIVERY_CLOSE_DESCRIPTORS,
  type DeliveryCloseDescriptor,
  generatePendingDeliveryDocuments,
} from '@/delivery/billing/deliveryClosing'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { getErrorMessage } from '@/helper/Function/errors'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { findStartedCancellations } from '@/sale/engine/cancellation/startedCancellations'
import { readSavedSale } from '@/sale/state/savedSale'
import { countPendingSales } from '@/sync/countRecords'
import { synchronizeDocument } from '@/sync/upload/synchronizeDocument'

const UPLOAD_LIMIT_MS = 20_000
const BUSY_POLL_MS = 100
const MISSING_METHOD_NOTICE_MS = 10_000
const VEIL_OWNER = 'closecashier-unsent-sales'

const checksUnderWay = { current: null as Promise<void> | null }

/**
 * What must be settled before the cashier is counted: delivery orders without a sale, and sales that the cloud has not
 * received. One pass at a time: a second press joins the running one, or two billings would fill the same sale.
 */
export function checkBeforeCashierClose(): AppThunk<Promise<void>> {
  return dispatch => {
    checksUnderWay.current ??= dispatch(runCloseChecks()).finally(() => {
      checksUnderWay.current = null
    })
    return checksUnderWay.current
  }
}

function runCloseChecks(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const cashier = await getOpenCashierControl(getState())
    const openedAt = cashier?.opened ? new Date(cashier.opened) : null
    if (openedAt) {
      await dispatch(billDeliveryOrders(openedAt))
      if (await dispatch(findOrdersWithoutSale(openedAt))) return
    }
    if (await dispatch(findUnreturnedCard())) return
    if (dispatch(findPaidOpenSale())) return
    const unsentSales = await dispatch(sendPendingSales())
    if (unsentSales > 0) dispatch(showUnsentSalesDialog(unsentSales))
    else navigateTo('/CashierOpenClose')
  }
}

function billDeliveryOrders(openedAt: Date): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    for (const descriptor of DELIVERY_CLOSE_DESCRIPTORS) {
      const settings = getState().HelperSettings[descriptor.key]
      if (!settings.generateDocumentsOnCloseCashier) continue
      if (settings.paymentMethodReference) await dispatch(generatePendingDeliveryDocuments(descriptor, openedAt))
      else showFastMessage(descriptor.missingMethodMessage, 'warning', MISSING_METHOD_NOTICE_MS)
    }
  }
}

/** Stops at the first marketplace whose orders of the shift would be missing from the closing. */
function findOrdersWithoutSale(openedAt: Date): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    for (const descriptor of DELIVERY_CLOSE_DESCRIPTORS) {
      const settings = getState().HelperSettings[descriptor.key]
      if (!settings.active && !settings.generateDocumentsOnCloseCashier) continue
      const count = await countOrdersWithoutSale(descriptor, openedAt)
      if (!count) continue
      writeLocalLog(descriptor.key, 'cashier-close', `Pedidos do turno sem venda: ${count}`)
      dispatch(showDeliveryOrdersWithoutSaleDialog(descriptor, count))
      return true
    }
    return false
  }
}

/**
 * Stops at a cancelled sale whose card was not reversed: the closing leaves it out, while its customer still pays for
 * it.
 */
function findUnreturnedCard(): AppThunk<Promise<boolean>> {
  return async dispatch => {
    const started = await findStartedCancellations()
    const [sale] = started.find(group => group.every(({ status }) => status === 'cancelled')) ?? []
    if (!sale) return false
    dispatch(
      dialogShow({
        title: 'Cartão ainda não estornado',
        text: `A venda nº ${escapeHtml(sale.document_number)}, de ${formatMoney(sale.total_document)}, foi cancelada e não entra na soma do fechamento, mas falta estornar o cartão do cliente.`,
        isConfirmation: true,
        buttons: [
          {
            text: 'Estornar',
            color: 'success',
            icon: 'credit-card',
            hotkey: 'enter',
            onClick: () => navigateTo('/Sale'),
          },
          CLOSE_ANYWAY,
        ],
      }),
    )
    return true
  }
}

/**
 * Stops at a sale that a restart left open with money in it: the closing leaves it out, and the next cashier would count
 * what this one received.
 */
function findPaidOpenSale(): AppThunk<boolean> {
  return dispatch => {
    const sale = readSavedSale()
    const payments = sale?.idDocument ? [] : (sale?.paymentList ?? []).filter(payment => !payment.from_presale)
    const paid = sumBy(payments, ({ value }) => value)
    if (!(paid > 0)) return false
    dispatch(
      dialogShow({
        title: 'Venda em aberto com pagamento',
        text: `A venda que estava na tela já tem ${formatMoney(paid)} recebidos, mas não foi finalizada e não entra na soma do fechamento.`,
        isConfirmation: true,
        buttons: [
          {
            text: 'Voltar à venda',
            color: 'success',
            icon: 'undo',
            hotkey: 'enter',
            onClick: () => navigateTo('/Sale'),
          },
          CLOSE_ANYWAY,
        ],
      }),
    )
    return true
  }
}

/** Answers how many sales are still unsent after one more try. */
function sendPendingSales(): AppThunk<Promise<number>> {
  return async dispatch => {
    const log = (text: string) => writeLocalLog('cashier-close', 'unsent-sales', text)
    let unsentSales = await countPendingSales()
    if (unsentSales > 0 && navigator.onLine) {
      dispatch(setLoading(true, 'Enviando vendas pendentes para a nuvem...', true, VEIL_OWNER))
      try {
        await Promise.race([dispatch(uploadDocuments(Date.now() + UPLOAD_LIMIT_MS)), sleep(UPLOAD_LIMIT_MS)])
      } catch (error) {
        const message = getErrorMessage(error)
        log(`Falha ao enviar vendas pendentes no fechamento: ${message}`)
      } finally {
        dispatch(setLoading(false, '', true, VEIL_OWNER))
      }
      unsentSales = await countPendingSales()
    }
    if (unsentSales > 0) log(`Vendas ainda não enviadas à nuvem no fechamento: ${unsentSales}`)
    return unsentSales
  }
}

/** One upload takes only a few sales: it is repeated for as long as it gets some through. */
function uploadDocuments(deadline: number): AppThunk<Promise<void>> {
  return async dispatch => {
    let unsentSales = await countPendingSales()
    while (unsentSales > 0 && Date.now() < deadline) {
      // The upload that each sale starts may still be running: it has read the table before the last sale came.
      const wasBusy = (await dispatch(synchronizeDocument(false))) === true
      if (wasBusy) await sleep(BUSY_POLL_MS)
      const before = unsentSales
      unsentSales = await countPendingSales()
      if (!wasBusy && unsentSales >= before) return
    }
  }
}

const CLOSE_ANYWAY: DialogButton = {
  text: 'Fechar assim mesmo',
  color: 'danger',
  icon: 'user-lock',
  onClick: () => navigateTo('/CashierOpenClose'),
}

function showUnsentSalesDialog(count: number): AppThunk {
  return dispatch => {
    dispatch(
      dialogShow({
        title: 'Vendas ainda não enviadas à nuvem',
        text: [
          `${count} venda(s) deste caixa ainda não chegaram à nuvem.`,
          'Elas serão enviadas sozinhas assim que a internet voltar, desde que o caixa fique ligado.',
          'Se o computador for desligado antes, a nota fiscal só será emitida quando o caixa for ligado de novo, com a data desse dia.',
        ].join('<br/>'),
        isConfirmation: true,
        buttons: [
          {
            text: 'Tentar enviar de novo',
            color: 'success',
            icon: 'rotate-right',
            hotkey: 'enter',
            onClick: () => dispatch(checkBeforeCashierClose()),
          },
          CLOSE_ANYWAY,
        ],
      }),
    )
  }
}

export function showDeliveryOrdersWithoutSaleDialog(descriptor: DeliveryCloseDescriptor, count: number): AppThunk {
  return dispatch => {
    const marketplace = `${descriptor.article} ${descriptor.label}`
    dispatch(
      dialogShow({
        title: `Pedidos ${marketplace} sem venda`,
        text: [
          `${count} pedido(s) ${marketplace} deste caixa ainda não viraram venda e não entram na soma do fechamento.`,
          `Confira na tela de pedidos ${marketplace} antes de fechar.`,
        ].join('<br/>'),
        isConfirmation: true,
        buttons: [
          {
            text: 'Ver pedidos',
            color: 'success',
            icon: 'list',
            hotkey: 'enter',
            onClick: () => navigateTo(descriptor.managerScene),
          },
          CLOSE_ANYWAY,
        ],
      }),
    )
  }
}
