/** Cards that were charged while nobody was looking: at a power cut, a crash, a lost connection. */

import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatMoney, formatNumber, isNumeric } from '@/helper/Function/numbers'
import { isAndroid } from '@/helper/Function/platform'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { askAboutReversal } from '@/sale/engine/cancellation/askAboutReversal'
import { tellOwedCards } from '@/sale/engine/cancellation/giveCardsBack'
import { getSiTefBootConfirmationFilter } from '@/sale/engine/guard/siTefRecovery'
import { resolvePendingTefTransactions } from '@/tef/resolvePendingTefTransactions'
import { readSaleRecord } from '@/tef/siTef/fiscalRecords'
import type { TefCardResult } from '@/tef/TefCardResult'
import { isTefBusy } from '@/tef/tefOperation'
import { clearTefPending, forgetUnregisteredCharge, getTefPending, getUnregisteredCharges } from '@/tef/tefPending'
import { isSameCharge } from '@/type/CardCharge'
import { STATUS_CANCELLING_PAYMENT, STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { getSaleModelTraits } from '@/type/saleModels'

export function checkTefOnArrival(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { general, tef } = getState().HelperSettings
    // A waiter's pad has the store's card settings, and nobody pays there.
    const takesCards = tef.model === 'sitef' && getSaleModelTraits(general).ends === 'paid'
    if (takesCards || readSaleRecord()) await dispatch(settleSiTefTransactions())
    dispatch(showUnregisteredCharges())
    dispatch(tellInterruptedCharge())
    dispatch(askAboutUnansweredReversal())
    await dispatch(tellOwedCards())
  }
}

/** Confirms the charges whose sale is stored and undoes the others. */
function settleSiTefTransactions(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(setLoading(true, 'Verificando TEF...'))
    try {
      const undone = await dispatch(resolvePendingTefTransactions(await getSiTefBootConfirmationFilter()))
      dispatch(setLoading(false))
      if (!(Number(undone) > 0)) return
      dispatch(
        dialogShow({
          title: 'Atenção',
          text: 'Os pagamentos feitos via TEF da venda atual foram cancelados, por favor efetue novamente.',
        }),
      )
    } catch (error) {
      dispatch(setLoading(false))
      reportError(
        'medium',
        'terminal-tef',
        `Falha ao verificar transações TEF pendentes na venda: ${getErrorMessage(error)}`,
        { stacktrace: error instanceof Error ? error.stack : undefined },
      )
      dispatch(
        dialogShow({
          title: 'Atenção',
          text: 'Não foi possível conferir se há transações de cartão pendentes. Se houve cobrança sem venda registrada, verifique no menu administrativo do TEF.',
          buttons: [{ text: 'Ok', color: 'warning', icon: 'check', hotkey: 'enter' }],
        }),
      )
    }
  }
}

/**
 * A card was charged and its sale never stored: only the operator can find out what became of it. A charge among the
 * payments of the sale on screen is not lost: told to take it back, the operator would hand the goods out for nothing.
 */
function showUnregisteredCharges(): AppThunk {
  return (dispatch, getState) => {
    const pending = getTefPending()
    for (const { result, paymentData } of getUnregisteredCharges()) {
      dispatch(showUnregisteredCharge(result, paymentData?.paymentValue, () => forgetUnregisteredCharge(result)))
    }
    if (pending?.status !== 'returned') return
    const { result, paymentData } = pending
    if (result && getState().SceneSale.paymentList.some(payment => isSameCharge(payment, result))) return
    dispatch(showUnregisteredCharge(result, paymentData?.paymentValue, clearTefPending))
  }
}

function showUnregisteredCharge(
  charge: TefCardResult | undefined,
  paymentValue: number | undefined,
  settle: () => void,
): AppThunk {
  const value = isNumeric(paymentValue) ? `R$ ${formatNumber(paymentValue, 2, ',', '')}` : '-'
  const show = (text: unknown) => (text ? escapeHtml(text) : '-')
  return dialogShow({
    title: 'Atenção: transação TEF não registrada',
    text:
      'Foi detectada uma transação TEF que foi processada no cartão, mas a venda não foi registrada no sistema.<br><br>' +
      '<b>Dados da transação:</b><br>' +
      `Valor: ${value}<br>` +
      `NSU: ${show(charge?.card_nsu)}<br>` +
      `Autorização: ${show(charge?.card_authorization_code)}<br>` +
      `Bandeira: ${show(charge?.card_brand)}<br>` +
      `Data/Hora: ${show(charge?.card_receipt_date)} ${show(charge?.card_receipt_time)}<br><br>` +
      'Verifique com o cliente se o pagamento foi efetivado. Caso tenha sido, poderá ser necessário estornar manualmente.',
    buttons: [{ text: 'Ok, resolvido', color: 'success', icon: 'check', hotkey: 'enter', onClick: settle }],
  })
}

/**
 * On a device the maker's card screen stands in front of the page, which the system may end meanwhile: whether the card
 * was charged reached nobody. A desktop's client takes back what was never confirmed to it.
 */
function tellInterruptedCharge(): AppThunk {
  return dispatch => {
    const pending = getTefPending()
    if (pending?.status !== 'started' || !isAndroid() || isTefBusy()) return
    dispatch(
      dialogShow({
        title: 'Cobrança interrompida',
        text: `O aplicativo foi fechado enquanto cobrava um cartão (${formatMoney(pending.paymentData?.paymentValue)}).<br>Confira no menu administrativo do TEF se a cobrança foi aprovada, antes de cobrar de novo.`,
        buttons: [
          { text: 'Ok, resolvido', color: 'success', icon: 'check', hotkey: 'enter', onClick: clearTefPending },
        ],
      }),
    )
  }
}

/** The power went between a reversal and its answer: a card that went back must not pay for the goods. */
function askAboutUnansweredReversal(): AppThunk {
  return (dispatch, getState) => {
    const payment = getState().SceneSale.paymentList.find(({ tef_reversal }) => tef_reversal === 'owed')
    if (!payment) return
    const takeOut = () => {
      const { saleStatus, paymentList } = getState().SceneSale
      if (saleStatus !== STATUS_CANCELLING_PAYMENT && saleStatus !== STATUS_WAITING_PAYMENT_METHOD) return
      dispatch(cancelPayment(paymentList.findIndex(other => isSameCharge(other, payment))))
    }
    dispatch(askAboutReversal(payment, 'O terminal parou enquanto estornava um cartão desta venda.', takeOut))
  }
}
