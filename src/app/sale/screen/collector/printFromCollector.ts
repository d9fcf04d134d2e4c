import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppState, AppThunk } from '@/core/store'
import { printPreSale } from '@/order/presale/printPreSale'
import { getPreSaleType } from '@/order/rules/preSaleBill'

export function canPrintFromCollector({ HelperSettings: { printer } }: AppState): boolean {
  return printer.active && ['escpos', 'escdaruma'].includes(printer.model)
}

/** The printer is out of the waiter's sight: he is told once it has taken the bill. */
export function printFromCollector(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const preSale = getState().SceneSale.selectedPreSale
    if (!preSale) return
    const options = { presaletype: getPreSaleType(preSale), skipSaleSideEffects: true }
    if (await dispatch(printPreSale(preSale.idpresale, options))) showFastMessage('Impresso com sucesso!')
  }
}
