import type { AppThunk } from '@/core/store'
import { getNativePlugin } from '@/device/native/getNativePlugin'
import { isDesktopShell } from '@/helper/Function/platform'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { HelperSettings } from '@/type/HelperSettings'
import { TefError } from './TefCardResult'

/** What a card machine does between two sales. */
export type CardFunction = 'invoice-payment' | 'balance-inquiry'

export function getCardFunctionCode({ tef }: HelperSettings, operation: CardFunction): unknown {
  return operation === 'invoice-payment' ? tef.cardInvoicePaymentFunction : tef.cardBalanceInquiryFunction
}

export function isCardFunctionAvailable(settings: HelperSettings, operation: CardFunction): boolean {
  const { active, model } = settings.tef
  const code = getCardFunctionCode(settings, operation)
  return active && model === 'sitef' && isDesktopShell() && code !== null && code !== undefined && code !== ''
}

/** Only a SiTef client knows these operations, and this terminal has none yet. */
export function runCardOperation(_operation: CardFunction): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const interactiveError = getState().SceneSale.saleInitialized
      ? 'Finalize ou cancele a venda antes de iniciar uma operação de cartão.'
      : 'As operações de cartão ainda não estão disponíveis neste caixa.'
    dispatch(updateSaleReducer({ interactiveError }))
  }
}

/** The menu belongs to the card client's own program. */
export function startTefAdministrativeMenu(_model?: HelperSettings['tef']['model']): AppThunk<Promise<void>> {
  return async () => {
    throw new TefError('O menu administrativo do TEF ainda não está disponível neste caixa.')
  }
}

/** Logs the GetNet terminal in; the other models have no login. */
export function startTefLogin(model?: HelperSettings['tef']['model']): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    if ((model ?? getState().HelperSettings.tef.model) === 'getnet') await getNativePlugin('GetNet').startTefLogin()
  }
}

/** Asks the card machine to give up the charge that waits for the customer; none can be interrupted yet. */
export function interruptTefTransaction(): AppThunk {
  return () => {}
}
