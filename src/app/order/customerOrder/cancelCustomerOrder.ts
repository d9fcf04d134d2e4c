import { handOverCash } from '@/cashier/books/cashRefunds'
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppState, AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { formatMoney, roundDecimals } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { listCustomerOrders, postCancellation } from '@/order/portal/customerOrderCalls'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import { isPortalRefusal } from '@/sync/client/portalRefusal'
import type { CashierControlMovementRecord, PaymentMethodRecord } from '@/type/database'
import type { CustomerOrder } from '@/type/orders'
import { backToCustomerOrders, printOrderReceipt, showOrderFailure } from './customerOrderViews'
import {
  addCustomerOrderMovement,
  deleteCashierMovement,
  findDepositRefundMovement,
  requireCashMethod,
  requireOpenCashierForDeposit,
} from './depositMoney'
import { requireUnspentDeposit } from './requireUnspentDeposit'

const NOT_CANCELLED = 'A encomenda não foi cancelada.'

interface Refund {
  amount: number
  paymentMethod: PaymentMethodRecord
  /** None while the cashier control is off. */
  movement?: CashierControlMovementRecord
  /** This attempt wrote the movement; an earlier one's may have reached the Portal. */
  isNew: boolean
}

/** Cancels the order in work. Its deposit goes back in cash, or stays with the store. */
export function cancelCustomerOrder(answer: { reason: string; refund: boolean }): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isSameSale = watchSale(getState)
    const order = getState().SceneSale.customerOrderSelected
    const reason = answer.reason.trim()
    if (!order) return
    if (!reason) return dispatch(showOrderFailure('Informe o motivo do cancelamento.'))

    const cancel = async () => {
      await requireUnspentDeposit(order, getState().SceneSale)
      await dispatch(requireShownDeposit(order))
      const refund = await bookRefund(getState(), order, answer.refund)
      return { refund, isCancelled: await dispatch(cancelAtPortal(order, reason, refund)) }
    }
    try {
      const { refund, isCancelled } = await dispatch(underVeil('Cancelando a encomenda...', cancel))
      if (!isCancelled) return
      showFastMessage(`Encomenda nº ${escapeHtml(order.code)} cancelada.`)
      await Promise.all([
        isSameSale() && dispatch(backToCustomerOrders()),
        refund && dispatch(handRefundOver(order, refund)),
      ])
    } catch (error) {
      dispatch(showOrderFailure(error, NOT_CANCELLED))
    }
  }
}

/** Throws when another checkout has cancelled the order since the list was read, or taken a deposit that would be lost. */
function requireShownDeposit(order: CustomerOrder): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // An earlier try may have cancelled the order and lost the answer: then it is missing for that reason.
    if (await findDepositRefundMovement(order.idcustomerorder)) return
    const open = await listCustomerOrders(order.code)
    const current = open.find(({ idcustomerorder }) => idcustomerorder === order.idcustomerorder)
    if (!current) throw new Error('Esta encomenda não está mais aberta.')
    // A deposit taken here may still be on its way to the Portal.
    if (current.balance <= order.balance) return
    if (getState().SceneSale.customerOrderSelected === order) {
      dispatch(updateSaleReducer({ customerOrderSelected: current }))
    }
    throw new Error(`Outro caixa recebeu mais sinal: agora são ${formatMoney(current.balance)}. Confira e repita.`)
  }
}

/** Null when nothing is paid out. The refund of an unanswered attempt stands: the Portal may have recorded it. */
async function bookRefund(state: AppState, order: CustomerOrder, isAsked: boolean): Promise<Refund | null> {
  const { idcustomerorder, code, balance } = order
  if (!isAsked || !(balance > 0)) return null
  const cashier = await requireOpenCashierForDeposit(state)
  const paymentMethod = await requireCashMethod('o sinal')
  const earlier = await findDepositRefundMovement(idcustomerorder)
  if (earlier) return { amount: earlier.amount, paymentMethod, movement: earlier, isNew: false }
  const amount = roundDecimals(balance, 2)
  if (!cashier) return { amount, paymentMethod, isNew: false }
  const description = `Devolução de sinal da encomenda ${code}`
  const refund = { operation: 'cash-refund', paymentMethod, amount, description, idcustomerorder } as const
  return { amount, paymentMethod, movement: await addCustomerOrderMovement(cashier, refund), isNew: true }
}

/** Throws a refusal. False, and the operator is asked to repeat it, when the outcome is unknown. */
function cancelAtPortal(order: CustomerOrder, reason: string, refund: Refund | null): AppThunk<Promise<boolean>> {
  return async dispatch => {
    const reference = refund?.movement?.idcashiercontrolmovement ?? crypto.randomUUID()
    try {
      await postCancellation({
        idcustomerorder: order.idcustomerorder,
        reason,
        refund: refund !== null,
        amount: refund?.amount ?? 0,
        reference,
        idpaymentmethod: refund?.paymentMethod.idpaymentmethod,
        paymentmethodname: refund?.paymentMethod.name,
        idcashiercontrol: refund?.movement?.idcashiercontrol,
      })
      return true
    } catch (error) {
      if (isPortalRefusal(error)) {
        if (refund?.isNew) await deleteCashierMovement(reference)
        throw error
      }
      const repeat = 'O cancelamento não foi confirmado: repita quando houver conexão.'
      dispatch(showOrderFailure(error, refund ? `${repeat}<br>${describeOpenRefund(refund)}` : repeat))
      return false
    }
  }
}

function describeOpenRefund({ amount, movement }: Refund): string {
  const state = movement ? 'já está lançada no controle de caixa' : 'não foi confirmada'
  return `A devolução de ${formatMoney(amount)} ${state}. Entregue o valor ao cliente só depois de repetir o cancelamento e o Portal confirmar.`
}

function handRefundOver(order: CustomerOrder, { movement, amount, paymentMethod }: Refund): AppThunk<Promise<void>> {
  return async dispatch => {
    if (movement) await dispatch(handOverCash(movement))
    const paymentMethodName = paymentMethod.name
    dispatch(printOrderReceipt({ order: { ...order, balance: 0 }, kind: 'refund', amount, paymentMethodName }))
  }
}
