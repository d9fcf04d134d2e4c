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
import { listOrdersInProgress } from '@/delivery/listOrdersInProgress'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { getErrorMessage } from '@/helper/Function/errors'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { type BillPayment, findOpenBillPayment } from '@/payment/account/billPayment'
import { findStartedCancellations } from '@/sale/engine/cancellation/startedCancellations'
import { readSavedSale } from '@/sale/state/savedSale'
import { countPendingSales } from '@/sync/countRecords'
import { synchronizeDocument } from '@/sync/upload/synchronizeDocument'
import type { CashierControlRecord, DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'

const UPLOAD_LIMIT_MS = 20_000
const BUSY_POLL_MS = 100
const MISSING_METHOD_NOTICE_MS = 10_000
const VEIL_OWNER = 'closecashier-unsent-sales'

const checksUnderWay = { current: null as Promise<void> | null }

/** Something that the closing would leave out, or that the cloud does not have yet. */
interface CloseNotice {
  title: string
  text: string
  /** The way to settle it; the other button closes all the same. */
  settle: DialogButton
}

/**
 * What must be settled before the cashier is counted: delivery orders without a sale, cards that did not go back, a sale
 * with money in it, a customer's bill half paid, and sales that the cloud has not received. Each is asked about; who
 * agrees to the last one counts. `agreed` holds the texts that need no second answer.
 */
export function checkBeforeCashierClose(agreed = new Set<string>()): AppThunk<Promise<void>> {
  return dispatch => dispatch(askNextNotice(dispatch(findNotices(agreed)), agreed))
}

/** One pass at a time: a second press joins the running one, or two billings would fill the same sale. */
function askNextNotice(notices: AsyncGenerator<CloseNotice>, agreed: Set<string>): AppThunk<Promise<void>> {
  return dispatch => {
    checksUnderWay.current ??= dispatch(runChecks(notices, agreed)).finally(() => {
      checksUnderWay.current = null
    })
    return checksUnderWay.current
  }
}

function runChecks(notices: AsyncGenerator<CloseNotice>, agreed: Set<string>): AppThunk<Promise<void>> {
  return async dispatch => {
    let next = await notices.next()
    while (!next.done && agreed.has(next.value.text)) next = await notices.next()
    if (next.done) {
      navigateTo('/CashierOpenClose')
      return
    }
    const { title, text, settle } = next.value
    const closeAnyway = () => {
      agreed.add(text)
      return dispatch(askNextNotice(notices, agreed))
    }
    const buttons: DialogButton[] = [
      { ...settle, color: 'success', hotkey: 'enter' },
      { text: 'Fechar assim mesmo', color: 'danger', icon: 'user-lock', onClick: closeAnyway },
    ]
    dispatch(dialogShow({ title, text, isConfirmation: true, buttons }))
  }
}

/** Each check runs once the notices before it were agreed to. */
function findNotices(agreed: Set<string>): AppThunk<AsyncGenerator<CloseNotice>> {
  return async function* (dispatch, getState) {
    const cashier = await getOpenCashierControl(getState())
    if (cashier?.opened) {
      const openedAt = new Date(cashier.opened)
      await dispatch(billDeliveryOrders(openedAt))
      for (const descriptor of DELIVERY_CLOSE_DESCRIPTORS) {
        const count = await dispatch(countMissingOrders(descriptor, openedAt))
        const showOrders = () => {
          dispatch(listOrdersInProgress(descriptor.key))
          navigateTo(descriptor.managerScene)
        }
        if (count > 0) yield describeOrdersWithoutSale(descriptor, count, showOrders)
      }
    }
    for (const sale of await listUnreturnedCardSales()) yield describeUnreturnedCard(sale)
    const paid = getPaidInOpenSale(cashier)
    if (paid > 0) yield describePaidOpenSale(paid)
    const billPayment = await findOpenBillPayment()
    if (billPayment) yield describeOpenBillPayment(billPayment)
    const unsentSales = await dispatch(sendPendingSales())
    const sendAgain = () => dispatch(checkBeforeCashierClose(agreed))
    if (unsentSales > 0) yield describeUnsentSales(unsentSales, sendAgain)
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

/** The orders of the shift that would be missing from the closing. */
function countMissingOrders(descriptor: DeliveryCloseDescriptor, openedAt: Date): AppThunk<Promise<number>> {
  return async (_dispatch, getState) => {
    const settings = getState().HelperSettings[descriptor.key]
    if (!settings.active && !settings.generateDocumentsOnCloseCashier) return 0
    const count = await countOrdersWithoutSale(descriptor, openedAt)
    if (count > 0) writeLocalLog(descriptor.key, 'cashier-close', `Pedidos do turno sem venda: ${count}`)
    return count
  }
}

function describeOrdersWithoutSale(
  descriptor: DeliveryCloseDescriptor,
  count: number,
  showOrders: () => void,
): CloseNotice {
  const marketplace = `${descriptor.article} ${descriptor.label}`
  return {
    title: `Pedidos ${marketplace} sem venda`,
    text: [
      `${count} pedido(s) ${marketplace} deste caixa ainda não viraram venda e não entram na soma do fechamento.`,
      `Confira na tela de pedidos ${marketplace} antes de fechar.`,
    ].join('<br/>'),
    settle: { text: 'Ver pedidos', icon: 'list', onClick: showOrders },
  }
}

/** One document of each cancelled sale whose card was not reversed: its customer still pays for it. */
async function listUnreturnedCardSales(): Promise<DocumentRecord[]> {
  const started = await findStartedCancellations()
  return started.filter(group => group.every(({ status }) => status === 'cancelled')).flatMap(([sale]) => sale ?? [])
}

const describeUnreturnedCard = ({ document_number, total_document }: DocumentRecord): CloseNotice => ({
  title: 'Cartão ainda não estornado',
  text: `A venda nº ${escapeHtml(document_number)}, de ${formatMoney(total_document)}, foi cancelada e não entra na soma do fechamento, mas falta estornar o cartão do cliente.`,
  settle: { text: 'Estornar', icon: 'credit-card', onClick: () => navigateTo('/Sale') },
})

/** What this cashier has received for a sale that a restart left open: the next one would count it. */
function getPaidInOpenSale(cashier: CashierControlRecord | null): number {
  const sale = readSavedSale()
  const payments = sale?.idDocument ? [] : (sale?.paymentList ?? []).filter(payment => !payment.from_presale)
  const isTakenHere = ({ idcashiercontrol: taker }: SalePayment) => !taker || taker === cashier?.idcashiercontrol
  return sumBy(payments.filter(isTakenHere), ({ value }) => value)
}

const describePaidOpenSale = (paid: number): CloseNotice => ({
  title: 'Venda em aberto com pagamento',
  text: `A venda que estava na tela já tem ${formatMoney(paid)} recebidos, mas não foi finalizada e não entra na soma do fechamento.`,
  settle: { text: 'Voltar à venda', icon: 'undo', onClick: () => navigateTo('/Sale') },
})

/** Concluded later, it would count in the next cashier. */
const describeOpenBillPayment = ({ amount, bills }: BillPayment): CloseNotice => ({
  title: 'Recebimento de cliente pendente',
  text: `O recebimento de ${formatMoney(amount)} de ${escapeHtml(bills.customername)} ainda não foi confirmado pelo Portal e não entra na soma do fechamento.`,
  settle: { text: 'Conferir agora', icon: 'sync', onClick: () => navigateTo('/Sale') },
})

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

const describeUnsentSales = (count: number, sendAgain: () => unknown): CloseNotice => ({
  title: 'Vendas ainda não enviadas à nuvem',
  text: [
    `${count} venda(s) deste caixa ainda não chegaram à nuvem.`,
    'Elas serão enviadas sozinhas assim que a internet voltar, desde que o caixa fique ligado.',
    'Se o computador for desligado antes, a nota fiscal só será emitida quando o caixa for ligado de novo, com a data desse dia.',
  ].join('<br/>'),
  settle: { text: 'Tentar enviar de novo', icon: 'rotate-right', onClick: sendAgain },
})
