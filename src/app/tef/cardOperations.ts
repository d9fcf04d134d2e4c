/*
 * Runs what a TEF client does apart from charging and reversing: paying a card's invoice, asking
 * its balance, opening the menu and logging in. Invoice, balance and menu pass through manageTef,
 * which parks the sale's status, hands the work to runTefOperation and then brings the status
 * back. The start functions reject on failure, whereas runCardOperation and openTefMenu catch the
 * error and write it to the sale's interactiveError. Receipts are printed without holding up the
 * operation's result.
 */
import type { AppThunk } from '@/core/store'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { getNativePlugin } from '@/device/native/getNativePlugin'
import { getErrorMessage } from '@/helper/Function/errors'
import { isNumeric } from '@/helper/Function/numbers'
import { isAndroid, isDesktopShell } from '@/helper/Function/platform'
import { isSaleScene } from '@/helper/Function/screen'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { startSiTefCardOperation } from '@/tef/siTef/startSiTefCardOperation'
import type { HelperSettings } from '@/type/HelperSettings'
import { STATUS_MANAGING_TEF } from '@/type/sale'
import { getTefClient } from './getTefClient'
import { printTefReceipts } from './printTefReceipts'
import { TefError } from './TefCardResult'
import type { TefReceipts } from './TefClient'
import { cancelPinPadReading, runTefOperation } from './tefOperation'

type TefModel = HelperSettings['tef']['model']

export const CARD_FUNCTION_INVOICE_PAYMENT = 'invoice-payment'
export const CARD_FUNCTION_BALANCE_INQUIRY = 'balance-inquiry'

/** What a TEF client does between two sales. */
export type CardFunction = typeof CARD_FUNCTION_INVOICE_PAYMENT | typeof CARD_FUNCTION_BALANCE_INQUIRY

export function getCardFunctionCode({ tef }: HelperSettings, operation: CardFunction): unknown {
  return operation === CARD_FUNCTION_INVOICE_PAYMENT ? tef.cardInvoicePaymentFunction : tef.cardBalanceInquiryFunction
}

/**
 * A code of 0 counts as configured, because only null, undefined and the empty text are ruled out;
 * a plain truth test would hide that function.
 */
export function isCardFunctionAvailable(settings: HelperSettings, operation: CardFunction): boolean {
  const { active, model } = settings.tef
  const code = getCardFunctionCode(settings, operation)
  return active && model === 'sitef' && isDesktopShell() && code !== null && code !== undefined && code !== ''
}

/** Pays a card's invoice or asks its balance; what goes wrong stands on the sale's error line. */
export function runCardOperation(operation: CardFunction): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings: settings, SceneSale: sale } = getState()
    try {
      // Thrown inside the try, so this refusal reaches the error line like any other failure.
      if (sale.saleInitialized)
        throw new TefError('Finalize ou cancele a venda antes de iniciar uma operação de cartão.')
      const asksValue = operation === CARD_FUNCTION_INVOICE_PAYMENT && settings.tef.askCardInvoicePaymentValue
      // The question holds the sale by itself and lets go before the operation takes hold anew. A
      // cancelled question rejects, so the operation doesn't start.
      const data = asksValue ? await dispatch(manageTef(() => dispatch(askInvoiceValue()))) : ''
      await dispatch(startTefCardOperation(getCardFunctionCode(settings, operation), data))
    } catch (error) {
      dispatch(updateSaleReducer({ interactiveError: getErrorMessage(error) }))
    }
  }
}

/**
 * Turns the value dialog into a promise. Cancelling has to reject: a promise left open would keep
 * manageTef waiting and the sale held.
 */
function askInvoiceValue(): AppThunk<Promise<string>> {
  return dispatch =>
    new Promise((resolve, reject) => {
      dispatch(
        valueGetterShow({
          title: 'Valor da fatura',
          decimal: 2,
          money: true,
          autoClose: true,
          // Passes on the text as shown, not the number, since the operation takes its data as a
          // string.
          onConfirm: (_value: number, shown: string) => resolve(shown),
          onCancel: () => reject(new TefError('Cancelado pelo operador.')),
        }),
      )
    })
}

export function startTefCardOperation(
  functionNumber: unknown,
  data = '',
  model?: TefModel,
): AppThunk<Promise<TefReceipts>> {
  return async (dispatch, getState) => {
    const state = getState()
    if ((model ?? state.HelperSettings.tef.model) !== 'sitef') {
      throw new TefError('As operações de cartão só estão disponíveis no TEF SiTef.')
    }
    // Tested before Number() is applied, which turns null and an empty text into 0.
    if (!isNumeric(functionNumber)) throw new TefError('O número da função desta operação não está configurado no TEF.')
    const result = await dispatch(
      manageTef(() => startSiTefCardOperation(state, dispatch, Number(functionNumber), data)),
    )
    void printTefReceipts(state, dispatch, result, true)
    return result
  }
}

/** Opens the menu of the TEF client, and prints both copies of what it answers. */
export function startTefAdministrativeMenu(model?: TefModel): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const state = getState()
    const client = getTefClient(model ?? state.HelperSettings.tef.model)
    // An unknown model ends here without a message; a known one that can't run on this system has
    // a client whose openMenu rejects.
    if (!client) return
    void printTefReceipts(state, dispatch, await dispatch(manageTef(() => client.openMenu(state, dispatch))))
  }
}

/** Its failure stands on the sale's error line. */
export function openTefMenu(): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      await dispatch(startTefAdministrativeMenu())
    } catch (error) {
      dispatch(updateSaleReducer({ interactiveError: getErrorMessage(error) }))
    }
  }
}

/** The sale takes no keys while the TEF client has the word, and stands afterwards where it stood. */
function manageTef<Result>(work: () => Promise<Result>): AppThunk<Promise<Result>> {
  return async (dispatch, getState) => {
    const { saleStatus, lastSaleStatus, nextSaleStatus } = getState().SceneSale
    // False when an outer call already holds the sale. An inner call would otherwise remember the
    // managing status as the one to go back to, so only the call that set it restores it.
    const holdsSale = isSaleScene() && saleStatus !== STATUS_MANAGING_TEF
    cancelPinPadReading()
    if (holdsSale) dispatch(updateSaleReducer({ saleStatus: STATUS_MANAGING_TEF }))
    try {
      // The await keeps the finally block from running before the work has ended.
      return await runTefOperation(work)
    } finally {
      // If something else has moved the sale on in the meantime, that newer status stays.
      if (holdsSale && getState().SceneSale.saleStatus === STATUS_MANAGING_TEF) {
        dispatch(updateSaleReducer({ saleStatus }))
        // By themselves: a change of status writes these two anew.
        dispatch(updateSaleReducer({ lastSaleStatus, nextSaleStatus }))
      }
    }
  }
}

/** Logs the GetNet terminal in; the other models have no login. */
export function startTefLogin(model?: TefModel): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    if ((model ?? getState().HelperSettings.tef.model) !== 'getnet') return
    if (!isAndroid())
      throw new TefError('Não é possível iniciar o menu de login do TEF GetNet no sistema operacial atual.')
    // Doesn't go through manageTef, so the sale's status isn't parked during the login.
    await runTefOperation(() => getNativePlugin('GetNet').startTefLogin())
  }
}
