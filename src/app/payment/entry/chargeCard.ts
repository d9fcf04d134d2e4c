/*
 * Takes a card or Pix charge from the terminal to the sale. chargeCard starts the transaction, has
 * the card's brand checked and passes the approved card to recordCharge, which may first look for
 * the method that the card itself points to. If addPayment refuses, the charge is undone and the
 * operator hears how that went. Failures before approval take another path, showChargeFailure,
 * where nothing has to be given back. The method and value fixed at the start are handed through
 * all steps, because the sale's selection can change while the terminal is busy.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { getErrorMessage } from '@/helper/Function/errors'
import { isDesktopShell } from '@/helper/Function/platform'
import { playSound } from '@/helper/Function/playSound'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { getPaymentTypeOverride, resolvePaymentMethodByCardModality } from '@/tef/resolvePaymentMethodByCardModality'
import { startTefTransaction } from '@/tef/startTefTransaction'
import type { TefCardResult } from '@/tef/TefCardResult'
import type { PaymentMethodRecord } from '@/type/database'
import { SALEMODEL_TRADITIONAL, STATUS_WAITING_PAYMENT_PROCESSING } from '@/type/sale'
import { isCounter } from '@/type/saleModels'
import { type AddPaymentOptions, addPayment } from './addPayment'
import { checkCardBrand } from './checkCardBrand'
import { OTHERS_UNDONE, undoCharge } from './undoCharge'

/** Charges the card or Pix of the chosen method, and records what was charged. */
export function chargeCard(method: PaymentMethodRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { tef, general } = getState().HelperSettings
    // Read before the charge, so that what is recorded or undone is this amount even if the sale's
    // value changes meanwhile.
    const { paymentValue } = getState().SceneSale
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_PROCESSING }))
    // The veil goes up only for SiTef in the desktop shell at a counter, but it is taken down on
    // both paths below in any case.
    if (tef.model === 'sitef' && isDesktopShell() && isCounter(general)) {
      dispatch(setLoading(true, 'Por favor, aguarde...', false))
    }
    let card: TefCardResult
    try {
      // This call stands alone in the try: an error from a later step, with the card already
      // charged, must not be shown as a failed charge.
      card = await startTefTransaction(getState(), dispatch)
    } catch (error) {
      dispatch(setLoading(false))
      return dispatch(showChargeFailure(error))
    }
    // From here on the customer is charged: the payment is recorded, or the charge given back.
    dispatch(setLoading(false))
    dispatch(reportChangedMethod(method, card))
    // This can wait as long as the operator takes to decide on a brand that is not allowed. On
    // false nothing is recorded.
    if (await dispatch(checkCardBrand(method, card, paymentValue))) {
      await dispatch(recordCharge(method, card, paymentValue))
    }
  }
}

/** The operator may move the selection while the card is charged; the charged method is the one that counts. */
function reportChangedMethod(charged: PaymentMethodRecord, { card_nsu }: TefCardResult): AppThunk {
  return (_dispatch, getState) => {
    const { paymentMethodList, selectedPaymentMethodIndex: index, saleStatus } = getState().SceneSale
    const selected = paymentMethodList[index ?? -1]
    // Compared by id, since the list may have been reordered. With no selection the index becomes
    // -1, nothing is found, and that is reported as a change too. The report doesn't stop the
    // payment.
    if (selected?.idpaymentmethod === charged.idpaymentmethod) return
    reportError(
      'medium',
      'tef-payment-method-changed',
      `A forma de pagamento marcada mudou durante a cobrança no TEF. Cobrada: "${charged.name}"; marcada ao retornar: "${selected?.name ?? '-'}". ` +
        `Índice: ${index}, tamanho da lista: ${paymentMethodList.length}, status: ${saleStatus}. NSU: ${card_nsu || '-'}`,
    )
  }
}

function recordCharge(method: PaymentMethodRecord, card: TefCardResult, value: number): AppThunk<Promise<void>> {
  return async dispatch => {
    const destination = method.identifybycard ? await dispatch(findDestinationMethod(method, card)) : {}
    let refusal = ''
    // The order of the fields matters: destination comes last and replaces the method, while
    // termsOf stays with the one that was charged. A card charged 105 under a method with 5%
    // surcharge keeps those 5 even when it is recorded under a credit method without any.
    const recorded = await dispatch(
      addPayment({
        ...card,
        paymentValue: value,
        idpaymentmethod: method.idpaymentmethod,
        chargedMethod: method,
        termsOf: method.idpaymentmethod,
        ...destination,
        // addPayment answers only that it refused; the reason arrives here and is kept for the
        // dialog of undoRefusedCharge.
        onError: error => {
          refusal = error?.message ?? ''
        },
      }),
    )
    // Strictly false: any other answer must not lead to giving back a charge that the sale has
    // taken.
    if (recorded === false) await dispatch(undoRefusedCharge(method, card, value, refusal))
  }
}

/** The card itself says under which method its payment is recorded. */
function findDestinationMethod(method: PaymentMethodRecord, card: TefCardResult): AppThunk<Promise<AddPaymentOptions>> {
  return async (dispatch, getState) => {
    // One match is used as it is, several are put to the operator, and with none the choice stays
    // null.
    const resolution = resolvePaymentMethodByCardModality(getState().SceneSale.paymentMethodList, method, card)
    const chosen =
      resolution.status === 'resolved'
        ? resolution.paymentMethod
        : resolution.status === 'ambiguous'
          ? await dispatch(askDestinationMethod(resolution.candidates))
          : null
    // The card is already charged, so a missing destination is only reported. The result then
    // names no method, and recordCharge falls back on the charged one.
    if (!chosen) {
      reportError(
        'medium',
        'tef',
        `Forma de pagamento "${method.name}" aprovou a transação mas não há forma de destino cadastrada para o tipo de cartão (modalidade: ${card.card_modality || '-'}). NSU: ${card.card_nsu || '-'}`,
      )
    }
    // The count may be absent or not a number; NaN and 0 both fail the test below and give null,
    // while "3" gives 3.
    const installments = Number(card.card_installments)
    return {
      ...(chosen && { idpaymentmethod: chosen.idpaymentmethod, chargedMethod: chosen }),
      paymentTypeOverride: getPaymentTypeOverride(resolution, chosen),
      paymentInstallmentsOverride: installments > 0 ? installments : null,
    }
  }
}

function askDestinationMethod(candidates: PaymentMethodRecord[]): AppThunk<Promise<PaymentMethodRecord>> {
  // Settles only when a candidate is pressed. There is no button for giving up, and recordCharge
  // waits until then, with the payment not yet in the sale.
  return dispatch =>
    new Promise(resolve => {
      dispatch(
        dialogShow({
          title: 'Cartão aprovado',
          text: 'Selecione a forma de pagamento em que a venda será gravada:',
          buttons: candidates.map((candidate, index) => ({
            text: `${index + 1} - ${candidate.name}`,
            hotkey: String(index + 1),
            onClick: () => resolve(candidate),
          })),
        }),
      )
    })
}

/** A charge that the sale could not take is given back: the customer must not pay for nothing. */
function undoRefusedCharge(
  method: PaymentMethodRecord,
  card: TefCardResult,
  value: number,
  reason: string,
): AppThunk<Promise<void>> {
  return async dispatch => {
    const undone = await dispatch(undoCharge(method, card, value, 'ao desfazer um pagamento não lançado'))
    if (undone.outcome === 'reversed') {
      // The dialog's text is HTML, so the reason is escaped. The addition warns that other cards
      // of the sale were undone along with this one.
      dispatch(
        dialogShow({
          title: 'Pagamento desfeito',
          text: `A cobrança no cartão foi desfeita porque o pagamento não pôde ser lançado.<br>${escapeHtml(reason)}${undone.areOthersUndone ? OTHERS_UNDONE : ''}`,
        }),
      )
    } else {
      const nsu = card.card_nsu || '-'
      const message = `Cobrança aprovada e não lançada não pôde ser desfeita. NSU: ${nsu}. ${undone.message}`
      reportError('high', 'tef', message)
      // A refusal means that the charge certainly still stands; any other outcome leaves it open,
      // and the text must not claim more than is known. The report above is sent in both cases.
      const finding =
        undone.outcome === 'refused'
          ? 'O cartão foi cobrado, mas o pagamento não pôde ser lançado nem desfeito.'
          : `O pagamento não pôde ser lançado, e não se sabe se a cobrança no cartão foi desfeita.<br>${undone.message}`
      dispatch(
        dialogShow({
          title: 'Não foi possível desfazer o pagamento',
          text: `${finding}<br>Verifique no menu administrativo do TEF antes de cobrar de novo.`,
        }),
      )
    }
    // Reached whether or not the undo worked, so the sale never stays in the processing status
    // that chargeCard set.
    await dispatch(backToPaymentMethods())
  }
}

/** The operator gave up himself. */
const SILENT_CODE = 'PIX_TRANSACTION_CANCELLED'
const SILENT_TEXT = 'TRANSACAO PENDENTE'

function showChargeFailure(error: unknown): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const message = getErrorMessage(error ?? '') || 'Falha inesperada no pagamento.'
    const isSilent = (error as { code?: string } | null)?.code === SILENT_CODE || message.includes(SILENT_TEXT)
    // Comes before the silent return, because the sale has to leave the processing status also
    // when the operator gave up.
    await dispatch(backToPaymentMethods())
    if (isSilent) return
    playSound('paymentDenied')
    const { saleModel } = getState().HelperSettings.general
    // The traditional model shows the failure within the sale; the others have it in a dialog.
    if (saleModel === SALEMODEL_TRADITIONAL) dispatch(updateSaleReducer({ interactiveError: message }))
    else dispatch(dialogShow({ title: 'Houve uma falha', text: message }))
  }
}
