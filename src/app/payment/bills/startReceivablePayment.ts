import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogConfirm, dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatMoney } from '@/helper/Function/numbers'
import { playSound } from '@/helper/Function/playSound'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { toCents } from '@/sale/totals/splitCents'
import { finalizeTefTransaction } from '@/tef/heldTransactions'
import { startTefTransaction } from '@/tef/startTefTransaction'
import { describeTefFailure, type TefCardResult } from '@/tef/TefCardResult'
import { clearTefPending } from '@/tef/tefPending'
import type { PaymentMethodRecord } from '@/type/database'
import { findOpenBillPayment, keepBillPayment } from './billPayment'
import { resumeBillPayment, settleBillPayment } from './settleBillPayment'

/** Asks how much of the shown bills is paid with this method, and receives it. */
export function startReceivablePayment(method: PaymentMethodRecord | undefined): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { totalpending = 0 } = getState().SceneSale.customerBillPaymentData
    if (!method) return showFastMessage('Nenhuma forma de pagamento habilitada para recebimento no caixa.', 'warning')
    if (await findOpenBillPayment()) return dispatch(resumeBillPayment())
    if (totalpending <= 0) return showFastMessage('Não há valor pendente para pagamento.', 'warning')
    dispatch(
      valueGetterShow({
        title: 'Total a pagar',
        extraText: escapeHtml(method.name ?? ''),
        money: true,
        decimal: 2,
        value: totalpending,
        autoClose: true,
        onConfirm: received => dispatch(confirmAmount(method, toCents(received) / 100, totalpending)),
      }),
    )
  })
}

const isCharged = ({ tefmodel }: PaymentMethodRecord) => Boolean(tefmodel?.trim())

/** Whatever would refuse the amount does so here, before a card is charged. */
function confirmAmount(method: PaymentMethodRecord, received: number, totalPending: number): AppThunk {
  return dispatch => {
    if (received <= 0) return showFastMessage('Informe um valor maior que zero para o recebimento.', 'warning')
    if (toCents(received) > toCents(totalPending) && !Number(method.allowchange)) {
      const text = 'O valor informado é maior que o total pendente para pagamento.'
      return dispatch(dialogShow({ title: 'Falha na confirmação', text }))
    }
    const name = escapeHtml(method.name ?? '')
    const mostInstallments = isCharged(method) ? Number(method.installments) || 1 : 1
    const receive = (installments: number) => dispatch(receivePayment(method, received, Math.max(1, installments)))
    const askInstallments = () =>
      dispatch(
        valueGetterShow({
          title: 'Pacelas',
          extraText: name,
          decimal: 0,
          value: 1,
          autoClose: true,
          onConfirm: receive,
        }),
      )
    const question = `Confirma o pagamento de ${formatMoney(received)} em ${name}?`
    dispatch(
      dialogConfirm('Confirmação de pagamento', question, mostInstallments > 1 ? askInstallments : () => receive(1)),
    )
  }
}

function receivePayment(method: PaymentMethodRecord, received: number, installments: number): AppThunk<Promise<void>> {
  const receive: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const {
      idcustomer,
      customername = '',
      customercpfcnpj = '',
      totalpending = 0,
    } = getState().SceneSale.customerBillPaymentData
    if (!idcustomer) return
    const applied = Math.min(toCents(received), toCents(totalpending))
    let tef: TefCardResult | null = null
    try {
      if (isCharged(method)) tef = await startTefTransaction(getState(), dispatch, method, received, installments)
      // Confirmed before it is written down: the next start undoes an open charge, and must find no payment to send then.
      if (tef) await dispatch(confirmCharge)
      await keepBillPayment({
        bills: { idcustomer, customername, customercpfcnpj, totalpending },
        method,
        amount: applied / 100,
        change: (toCents(received) - applied) / 100,
        tef,
        outcome: 'unsettled',
      })
    } catch (error) {
      playSound('paymentDenied')
      const reason = describeTefFailure(error) || 'Não foi possível processar o pagamento via TEF.'
      const text = tef ? `${reason}<br>${escapeHtml(describeUnkeptCharge(tef, received))}` : reason
      return dispatch(dialogShow({ title: 'Falha no pagamento', text }))
    }
    // The stored payment answers for the charge from here on.
    if (isCharged(method)) clearTefPending()
    await dispatch(settleBillPayment())
  }
  return runSaleCommand(receive, { joinAs: 'receiveBillPayment', locks: true })
}

const describeUnkeptCharge = ({ card_nsu }: TefCardResult, value: number) =>
  `O cartão foi cobrado (${formatMoney(value)}, NSU ${card_nsu || '-'}), mas o recebimento não foi gravado. Estorne no menu administrativo do TEF.`

/** Left open, the next sale would confirm or undo the charge as its own. */
const confirmCharge: AppThunk<Promise<void>> = async (dispatch, getState) => {
  try {
    await finalizeTefTransaction(getState(), dispatch, true)
  } catch (error) {
    reportCaughtError('high', 'tef', `Falha ao finalizar o TEF: ${getErrorMessage(error)}`, error)
    const text = 'Houve uma falha na confirmação do TEF.<br>Por favor, peça ajuda para verificar a situação.'
    dispatch(dialogShow({ title: 'Atenção', text }))
  }
}
