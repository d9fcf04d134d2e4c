import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSaleType } from '@/type/sale'

const UNAVAILABLE = 'As comandas ainda não estão disponíveis neste caixa.'

/** Sends a new line to the Portal's presale. */
export function insertPreSaleProduct(_line: SaleProduct, _index: number, _quantity: number): AppThunk<Promise<void>> {
  return refuse
}

/** Sends a changed line to the Portal's presale. */
export function updatePreSaleProduct(_line: SaleProduct, _done?: () => void): AppThunk<Promise<void>> {
  return refuse
}

/** Sends the prices that the wholesale rule changed to the Portal's presale. */
export async function syncWholesalePrices(
  _linesBefore: readonly SaleProduct[],
  _linesAfter: readonly SaleProduct[],
): Promise<void> {
  return refuse()
}

/** Writes the open presale to the Portal. One that is paid without it, where the shop allows that, needs no writing. */
export function savePreSale(
  done: () => unknown = () => {},
  _printAfterSaving = false,
  _forceProductionPrint = false,
): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    if (getState().HelperSettings.general.allowOfflinePresalePayment) await done()
    else await refuse()
  }
}

/** Changes fields of a presale on the Portal. */
export function updatePreSaleFields(_idpresale: string, _data: object, _done?: () => void): AppThunk<Promise<void>> {
  return refuse
}

async function refuse() {
  showFastMessage(UNAVAILABLE, 'danger')
}

/** An opened presale has nothing more to ask here. */
export function continuePreSaleOpening(): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(updateSaleReducer({ saleStatus: 'STATUS_WAITING_PRODUCT' }))
  }
}

/** Whether the 10 % service fee belongs to this kind of sale. */
export function shouldAutoApply10Percent(
  { general }: Pick<HelperSettings, 'general'>,
  preSaleType: PreSaleType | null,
  isPreSaleSelected: boolean,
): boolean {
  if (!general.autoAplly10Percent) return false
  return !general.autoApply10PercentOnlyPreSale || (isPreSaleSelected && preSaleType === 'default')
}
