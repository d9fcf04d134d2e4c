import { type AppThunk, dialogShow, setLoading } from '@/core'
import { escapeHtml, generateQrCodeImage, isDesktopShell, playSound, reportError } from '@/helper/Function'
import { backToPaymentMethods, setInteractiveHuman, updateSaleReducer } from '@/sale'
import {
  cancelTefTransaction,
  finalizeTefTransaction,
  getPaymentTypeOverride,
  resolvePaymentMethodByCardModality,
  startTefTransaction,
  type TefCardResult,
} from '@/tef'
import type { PaymentMethodRecord } from '@/type/database'
import {
  SALEMODEL_CATEGORIZED,
  SALEMODEL_SELFCHECKOUT,
  SALEMODEL_TRADITIONAL,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PAYMENT_PROCESSING,
  STATUS_WAITING_QRCODE_PAYMENT,
} from '@/type/sale'
import { type AddPaymentOptions, addPayment } from './addPayment'
import { buildPixStaticCode } from './buildPixStaticCode'
import { checkCardBrand } from './checkCardBrand'
import { reportMissingPaymentMethod } from './confirmPaymentValue'
import { getPendingPayer } from './payerData'

const messageOf = (error: unknown) => (typeof error === 'string' ? error : error instanceof Error ? error.message : '')

/** Takes the number of installments and charges the card, or records what needs no charge. */
export function confirmPaymentInstallments(onSuccess: () => unknown = () => {}): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { paymentMethodList, selectedPaymentMethodIndex, paymentInstallments } = getState().SceneSale
    const method = paymentMethodList[selectedPaymentMethodIndex ?? -1]
    if (!method) return dispatch(reportMissingPaymentMethod('as parcelas'))

    const installments = Math.max(1, Math.floor(Number(paymentInstallments)) || 1)
    const maximum = Math.round(Number(method.installments) || 0)
    if (maximum > 0 && installments > maximum) {
      dispatch(setInteractiveHuman(''))
      return dispatch(updateSaleReducer({ interactiveError: `Máximo de parcelas permitido: ${maximum}` }))
    }
    dispatch(updateSaleReducer({ paymentInstallments: installments }))
    try {
      await onSuccess()
    } catch (error) {
      console.error('Erro em onSuccess de confirmPaymentInstallments:', error)
    }
    dispatch(setInteractiveHuman(''))

    const { HelperSettings: settings, SceneSale: sale } = getState()
    if (settings.general.saleModel === SALEMODEL_SELFCHECKOUT) {
      dispatch(updateSaleReducer({ paymentValue: sale.totalRemaining }))
    }
    if (sale.totalRemaining > 0 && String(method.tefmodel ?? '').trim()) {
      return dispatch(usesStaticPix() ? showStaticPix() : chargeCard(method))
    }
    await dispatch(addPayment(getPendingPayer(getState)))

    /** The store's own Pix key stands in for the card while there is no network, or always. */
    function usesStaticPix(): boolean {
      const { usePixKeyWhenOffline, forcePixKeyPayment } = getState().HelperSettings.tef
      const isOffline = !getState().HelperDiagnostic.statusInternet
      return (usePixKeyWhenOffline === true && isOffline) || forcePixKeyPayment === true
    }
  }
}

function showStaticPix(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings: settings, SceneSale: sale } = getState()
    try {
      const code = buildPixStaticCode({ pixKey: settings.store.pixKey, amount: sale.paymentValue })
      dispatch(
        updateSaleReducer({
          saleStatus: STATUS_WAITING_QRCODE_PAYMENT,
          paymentQrCodeContent: await generateQrCodeImage(code, true),
          paymentQrCodeId: null,
          paymentQrCodeAddress: code,
        }),
      )
    } catch (error) {
      reportError('medium', 'terminal-sale', `Falha ao montar o Pix da loja: ${messageOf(error)}`)
      await dispatch(backToPaymentMethods())
      dispatch(
        updateSaleReducer({
          interactiveError: 'A chave Pix da loja não está cadastrada. Escolha outra forma de pagamento.',
        }),
      )
    }
  }
}

function chargeCard(method: PaymentMethodRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { tef, general } = getState().HelperSettings
    const atCounter = general.saleModel === SALEMODEL_CATEGORIZED || general.saleModel === SALEMODEL_TRADITIONAL
    const showsVeil = tef.model === 'sitef' && isDesktopShell() && atCounter
    const { paymentValue } = getState().SceneSale
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_PROCESSING }))
    if (showsVeil) dispatch(setLoading(true, 'Por favor, aguarde...', false))
    try {
      const card = await startTefTransaction(getState(), dispatch)
      if (showsVeil) dispatch(setLoading(false))
      dispatch(reportChangedMethod(method, card))
      if (!(await dispatch(checkCardBrand(method, card, paymentValue)))) return
      await dispatch(recordCharge(method, card, paymentValue))
    } catch (error) {
      if (showsVeil) dispatch(setLoading(false))
      await dispatch(showChargeFailure(error))
    }
  }
}

/** The operator may move the selection while the card is charged; the charged method is the one that counts. */
function reportChangedMethod(charged: PaymentMethodRecord, { card_nsu }: TefCardResult): AppThunk {
  return (_dispatch, getState) => {
    const { paymentMethodList, selectedPaymentMethodIndex: index, saleStatus } = getState().SceneSale
    const selected = paymentMethodList[index ?? -1]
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
    const refusal = { message: '' }
    const recorded = await dispatch(
      addPayment({
        ...card,
        paymentValue: value,
        idpaymentmethod: method.idpaymentmethod,
        chargedMethod: method,
        ...destination,
        onError: error => {
          refusal.message = error?.message ?? ''
        },
      }),
    )
    if (recorded === false) await dispatch(undoRefusedCharge(method, card, value, refusal.message))
  }
}

/** The card itself says under which method its payment is recorded. */
function findDestinationMethod(method: PaymentMethodRecord, card: TefCardResult): AppThunk<Promise<AddPaymentOptions>> {
  return async (dispatch, getState) => {
    const resolution = resolvePaymentMethodByCardModality(getState().SceneSale.paymentMethodList, method, card)
    const chosen =
      resolution.status === 'resolved'
        ? resolution.paymentMethod
        : resolution.status === 'ambiguous'
          ? await dispatch(askDestinationMethod(resolution.candidates))
          : null
    if (!chosen) {
      reportError(
        'medium',
        'tef',
        `Forma de pagamento "${method.name}" aprovou a transação mas não há forma de destino cadastrada para o tipo de cartão (modalidade: ${card.card_modality || '-'}). NSU: ${card.card_nsu || '-'}`,
      )
    }
    const installments = Number(card.card_installments)
    return {
      ...(chosen && { idpaymentmethod: chosen.idpaymentmethod, chargedMethod: chosen }),
      paymentTypeOverride: getPaymentTypeOverride(resolution, chosen),
      paymentInstallmentsOverride: installments > 0 ? installments : null,
    }
  }
}

function askDestinationMethod(candidates: PaymentMethodRecord[]): AppThunk<Promise<PaymentMethodRecord>> {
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
  { name }: PaymentMethodRecord,
  card: TefCardResult,
  value: number,
  reason: string,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      if (card.tefmodel === 'sitef') await finalizeTefTransaction(getState(), dispatch, false)
      else {
        const charge = { idpaymentmethod: '', name: name ?? '', type: '', value, received: value, change: 0, ...card }
        await cancelTefTransaction(getState(), dispatch, charge)
      }
      dispatch(
        dialogShow({
          title: 'Pagamento desfeito',
          text: `A cobrança no cartão foi desfeita porque o pagamento não pôde ser lançado.<br>${escapeHtml(reason)}`,
        }),
      )
    } catch (error) {
      reportError(
        'high',
        'tef',
        `Cobrança aprovada e não lançada não pôde ser desfeita. NSU: ${card.card_nsu || '-'}. ${messageOf(error)}`,
      )
      dispatch(
        dialogShow({
          title: 'Não foi possível desfazer o pagamento',
          text: 'O cartão foi cobrado, mas o pagamento não pôde ser lançado nem desfeito.<br>Verifique no menu administrativo do TEF antes de cobrar de novo.',
        }),
      )
    }
    await dispatch(backToPaymentMethods())
  }
}

const SILENT_CODE = 'PIX_TRANSACTION_CANCELLED'
const SILENT_TEXT = 'TRANSACAO PENDENTE'

function showChargeFailure(error: unknown): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const message = messageOf(error) || 'Falha inesperada no pagamento.'
    const isSilent = (error as { code?: string } | null)?.code === SILENT_CODE || message.includes(SILENT_TEXT)
    await dispatch(backToPaymentMethods())
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }))
    if (isSilent) return
    playSound('paymentDenied')
    if (getState().HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL) {
      dispatch(updateSaleReducer({ interactiveError: message }))
    } else dispatch(dialogShow({ title: 'Houve uma falha', text: message }))
  }
}
