import { navigateTo } from '@/core/history'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { DialogButton } from '@/core/slices/HelperDialog'
import type { AppState, AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import {
  countOrdersWithoutSale,
  DELIVERY_CLOSE_DESCRIPTORS,
  type DeliveryCloseDescriptor,
  generatePendingDeliveryDocuments,
} from '@/delivery/billing/deliveryClosing'
import { listOrdersInProgress } from '@/delivery/listOrdersInProgress'
import { getOpenCashierControl, hasOpenCashier } from '@/helper/Function/cashier/openCashier'
import { formatMoney } from '@/helper/Function/numbers'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { findOpenBillPayment } from '@/payment/bills/billPayment'
import { countPendingSales } from '@/sync/countRecords'
import { synchronizeDocument } from '@/sync/upload/synchronizeDocument'

const UPLOAD_LIMIT_MS = 20_000
const BUSY_POLL_MS = 100
const MISSING_METHOD_NOTICE_MS = 10_000
const VEIL_OWNER = 'closecashier-unsent-sales'

/** Something that the closing would leave out, or that the cloud does not have yet. */
interface CloseNotice {
  title: string
  text: string
  /** The way to settle it, which repeats the check unless it leads away; the other button closes all the same. */
  settle: Pick<DialogButton, 'text' | 'icon' | 'onClick'>
}

type CloseCheck = AppThunk<Promise<CloseNotice | null>>

/** What is settled, or else asked about, before the cashier is counted. */
const CHECKS: readonly CloseCheck[] = [
  billDeliveryOrders(),
  ...DELIVERY_CLOSE_DESCRIPTORS.map(checkDeliveryOrders),
  checkBillPayment(),
  checkUnsentSales(),
]

/** Ends once nothing is left to ask, or whoever was asked closes all the same. Who is led elsewhere leaves it open. */
export function checkBeforeCashierClose(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!(await hasOpenCashier(getState()))) return
    for (const check of CHECKS) {
      let notice = await dispatch(check)
      while (notice && !(await dispatch(closesAllTheSame(notice)))) notice = await dispatch(check)
    }
  }
}

function closesAllTheSame({ title, text, settle }: CloseNotice): AppThunk<Promise<boolean>> {
  return dispatch =>
    new Promise(resolve => {
      const buttons: DialogButton[] = [
        { onClick: () => resolve(false), ...settle, color: 'success', hotkey: 'enter' },
        { text: 'Fechar assim mesmo', color: 'danger', icon: 'user-lock', onClick: () => resolve(true) },
      ]
      dispatch(dialogShow({ title, text, isConfirmation: true, buttons }))
    })
}

async function readOpeningTime(state: AppState): Promise<Date | null> {
  const cashier = await getOpenCashierControl(state)
  return cashier?.opened ? new Date(cashier.opened) : null
}

function billDeliveryOrders(): CloseCheck {
  return async (dispatch, getState) => {
    const openedAt = await readOpeningTime(getState())
    for (const descriptor of DELIVERY_CLOSE_DESCRIPTORS) {
      const settings = getState().HelperSettings[descriptor.key]
      if (!openedAt || !settings.generateDocumentsOnCloseCashier) continue
      if (settings.paymentMethodReference) await dispatch(generatePendingDeliveryDocuments(descriptor, openedAt))
      else showFastMessage(descriptor.missingMethodMessage, 'warning', MISSING_METHOD_NOTICE_MS)
    }
    return null
  }
}

/** The orders of the shift without a sale would be missing from the closing. */
function checkDeliveryOrders(descriptor: DeliveryCloseDescriptor): CloseCheck {
  return async (dispatch, getState) => {
    const { key, label, article, managerScene } = descriptor
    const { active, generateDocumentsOnCloseCashier } = getState().HelperSettings[key]
    const openedAt = await readOpeningTime(getState())
    const isUsed = active || generateDocumentsOnCloseCashier
    const count = openedAt && isUsed ? await countOrdersWithoutSale(descriptor, openedAt) : 0
    if (count === 0) return null
    writeLocalLog(key, 'cashier-close', `Pedidos do turno sem venda: ${count}`)
    const marketplace = `${article} ${label}`
    const showOrders = () => {
      dispatch(listOrdersInProgress(key))
      navigateTo(managerScene)
    }
    return {
      title: `Pedidos ${marketplace} sem venda`,
      text: [
        `${count} pedido(s) ${marketplace} deste caixa ainda não viraram venda e não entram na soma do fechamento.`,
        `Confira na tela de pedidos ${marketplace} antes de fechar.`,
      ].join('<br/>'),
      settle: { text: 'Ver pedidos', icon: 'list', onClick: showOrders },
    }
  }
}

/** Concluded later, a customer's bill would count in the next cashier. */
function checkBillPayment(): CloseCheck {
  return async () => {
    const payment = await findOpenBillPayment()
    if (!payment) return null
    return {
      title: 'Recebimento de cliente pendente',
      text: `O recebimento de ${formatMoney(payment.amount)} de ${escapeHtml(payment.bills.customername)} ainda não foi confirmado pelo Portal e não entra na soma do fechamento.`,
      settle: { text: 'Conferir agora', icon: 'sync', onClick: () => navigateTo('/Sale') },
    }
  }
}

function checkUnsentSales(): CloseCheck {
  return async dispatch => {
    const count = await dispatch(sendPendingSales())
    if (count === 0) return null
    writeLocalLog('cashier-close', 'unsent-sales', `Vendas ainda não enviadas à nuvem no fechamento: ${count}`)
    return {
      title: 'Vendas ainda não enviadas à nuvem',
      text: [
        `${count} venda(s) deste caixa ainda não chegaram à nuvem.`,
        'Elas serão enviadas sozinhas assim que a internet voltar, desde que o caixa fique ligado.',
        'Se o computador for desligado antes, a nota fiscal só será emitida quando o caixa for ligado de novo, com a data desse dia.',
      ].join('<br/>'),
      settle: { text: 'Tentar enviar de novo', icon: 'rotate-right' },
    }
  }
}

/** Answers how many sales are still unsent after one more try. */
function sendPendingSales(): AppThunk<Promise<number>> {
  return async dispatch => {
    if ((await countPendingSales()) > 0 && navigator.onLine) {
      dispatch(setLoading(true, 'Enviando vendas pendentes para a nuvem...', true, VEIL_OWNER))
      const upload = dispatch(uploadDocuments(Date.now() + UPLOAD_LIMIT_MS))
      await Promise.race([upload, sleep(UPLOAD_LIMIT_MS)]).finally(() =>
        dispatch(setLoading(false, '', true, VEIL_OWNER)),
      )
    }
    return countPendingSales()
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
