import type { AppThunk } from '@/core/store'
import { priceByQuantity } from '@/payment/pricing/wholesalePrices'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { revertVerantisBenefit, stripVerantisSummary } from './verantisBenefit'
import { abandonVerantisTransaction } from './verantisTransactions'

/** Takes the club's benefit off the sale and gives it back to the club. */
export function removeVerantisBenefit(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { verantisTransaction, productList, promotionSumary } = getState().SceneSale
    // The lines of a presale that was paid in part come back without their transaction.
    const isGiven = verantisTransaction || productList.some(line => line.verantis_benefit_applied)
    if (!isGiven || verantisTransaction?.iddocument) return
    // The lines change before the first wait, so that no item entered meanwhile is lost.
    dispatch(
      updateSaleReducer({
        // The club's lines were left out whenever the sale was priced by its quantities.
        productList: priceByQuantity(getState(), revertVerantisBenefit(productList)),
        promotionSumary: stripVerantisSummary(promotionSumary),
        verantisTransaction: null,
      }),
    )
    await abandonVerantisTransaction(verantisTransaction)
  }
}
