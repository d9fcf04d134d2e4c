/*
 * Runs the checks between the wish to close a cashier and the scene in which the drawer is
 * counted. Delivery orders are billed first, then those still without a sale are counted, then
 * pending sales are uploaded. The first finding ends the run with a dialog, whose buttons either
 * settle the matter or go straight to the count. Without a finding the run itself navigates there.
 * Retrying the upload starts the whole check again, so its steps have to bear being repeated.
 */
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
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { sleep } from '@/helper/Function/sleep'
import { countPendingSales } from '@/sync/countRecords'
import { synchronizeDocument } from '@/sync/upload/synchronizeDocument'
import { keepKeysForCount } from './keepKeysForCount'

/**
 * Limits how long the operator waits, not the upload itself.
 */
const UPLOAD_LIMIT_MS = 20_000
const MISSING_METHOD_NOTICE_MS = 10_000
const BUSY_POLL_MS = 100
/**
 * Raising and lowering the veil must name the same owner.
 */
const VEIL_OWNER = 'closecashier-unsent-sales'

/** Bills what the closing bills, and leads to the count; first the operator reads of orders without a sale, or of unsent sales. */
export function checkBeforeCashierClose(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Started before the first await, so that digits typed while the checks still run are kept for
    // the count.
    void dispatch(keepKeysForCount(true))
    // Without an open cashier the shift is taken to start now.
    const openedAt = (await getOpenCashierControl(getState()))?.opened ?? new Date()
    // Has to be finished before the count below, or orders that are just about to be billed would
    // be reported as having no sale.
    await dispatch(billDeliveryOrders(openedAt))
    for (const descriptor of DELIVERY_CLOSE_DESCRIPTORS) {
      const { active, generateDocumentsOnCloseCashier } = getState().HelperSettings[descriptor.key]
      // A marketplace that is switched off is still counted if it bills at the closing; with
      // neither setting the database is not asked.
      const count = active || generateDocumentsOnCloseCashier ? await countOrdersWithoutSale(descriptor, openedAt) : 0
      // Leaves at the first marketplace with a finding. With 3 orders in one and 2 in the next,
      // only the 3 are asked about, and the sales are not uploaded in this run.
      if (count > 0) return dispatch(showDeliveryOrdersWithoutSaleDialog(descriptor, count))
    }
    const unsent = await dispatch(sendPendingSales())
    if (unsent > 0) return dispatch(showUnsentSalesDialog(unsent))
    navigateTo('/CashierOpenClose')
  }
}

function billDeliveryOrders(openedAt: Date): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    for (const descriptor of DELIVERY_CLOSE_DESCRIPTORS) {
      const settings = getState().HelperSettings[descriptor.key]
      // The billing runs one marketplace after the other. One without a payment method to bill
      // with gets a notice instead, and the loop goes on to the next.
      if (!settings.generateDocumentsOnCloseCashier) continue
      if (settings.paymentMethodReference) await dispatch(generatePendingDeliveryDocuments(descriptor, openedAt))
      else showFastMessage(descriptor.missingMethodMessage, 'warning', MISSING_METHOD_NOTICE_MS)
    }
  }
}

function showDeliveryOrdersWithoutSaleDialog(
  { key, label, article, managerScene }: DeliveryCloseDescriptor,
  count: number,
): AppThunk {
  writeLocalLog(key, 'cashier-close', `Pedidos do turno sem venda: ${count}`)
  const marketplace = `${article} ${label}`
  return askToClose(
    `Pedidos ${marketplace} sem venda`,
    [
      `${count} pedido(s) ${marketplace} deste caixa ainda não viraram venda e não entram na soma do fechamento.`,
      `Confira na tela de pedidos ${marketplace} antes de fechar.`,
    ],
    { text: 'Ver pedidos', icon: 'list', onClick: () => navigateTo(managerScene) },
  )
}

function showUnsentSalesDialog(count: number): AppThunk {
  return dispatch => {
    writeLocalLog('cashier-close', 'unsent-sales', `Vendas ainda não enviadas à nuvem no fechamento: ${count}`)
    dispatch(
      askToClose(
        'Vendas ainda não enviadas à nuvem',
        [
          `${count} venda(s) deste caixa ainda não chegaram à nuvem.`,
          'Elas serão enviadas sozinhas assim que a internet voltar, desde que o caixa fique ligado.',
          'Se o computador for desligado antes, a nota fiscal só será emitida quando o caixa for ligado de novo, com a data desse dia.',
        ],
        { text: 'Tentar enviar de novo', icon: 'rotate-right', onClick: () => dispatch(checkBeforeCashierClose()) },
      ),
    )
  }
}

/** `settle` is the way out of it; the other button closes all the same. */
function askToClose(title: string, lines: string[], settle: DialogButton): AppThunk {
  // Goes to the count directly, passing over the checks that had not run yet.
  const close = () => navigateTo('/CashierOpenClose')
  // Enter is bound to the button that settles the matter, so closing all the same takes a
  // deliberate choice. The spread comes first, so colour and hotkey are the same whatever `settle`
  // holds.
  return dialogShow({
    title,
    text: lines.join('<br/>'),
    isConfirmation: true,
    buttons: [
      { ...settle, color: 'success', hotkey: 'enter' },
      { text: 'Fechar assim mesmo', color: 'danger', icon: 'user-lock', onClick: close },
    ],
  })
}

/** Answers how many sales are still unsent after one more try. */
function sendPendingSales(): AppThunk<Promise<number>> {
  return async dispatch => {
    // Offline, or with nothing pending, neither veil nor upload starts and the count is answered
    // at once.
    if ((await countPendingSales()) > 0 && navigator.onLine) {
      dispatch(setLoading(true, 'Enviando vendas pendentes para a nuvem...', true, VEIL_OWNER))
      // Losing the race does not stop the upload: one that needs 30 seconds runs on in the
      // background after the veil has gone at 20.
      await Promise.race([dispatch(uploadSales()), sleep(UPLOAD_LIMIT_MS)])
      dispatch(setLoading(false, '', true, VEIL_OWNER))
    }
    // Counted anew, because an upload may get through only some of the sales.
    return countPendingSales()
  }
}

/** The upload that each sale starts may still be running, and does not know of the last one. */
function uploadSales(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Looks every 100 ms whether the running upload has ended. This wait happens inside the race,
    // so it uses up part of the 20 seconds.
    while (getState().HelperSynchronizer.synchronizingDocument) await sleep(BUSY_POLL_MS)
    await dispatch(synchronizeDocument(false))
  }
}
