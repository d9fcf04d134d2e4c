/*
 * Looks a voucher up at the Portal, matches its units to the sale's lines and gives their worth as
 * a discount kept apart from the others. The Portal's figures are first corrected by documents
 * that still wait to be sent, then the units are spread over the lines, and lines and vouchers are
 * stored together before the discount is given. Each line remembers how many of its units are
 * already covered, so a later voucher can take just the rest. Failures end as a message in the
 * sale, which then waits for a payment method.
 */
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { db } from '@/helper/Database/database'
import { validationError } from '@/helper/Function/errors'
import { parseJson } from '@/helper/Function/json'
import { roundDecimals } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { fetchReturnableVoucher } from '@/order/portal/returnableCalls'
import { refuseSaleAdjustmentWithServiceOrder } from '@/order/rules/refuseSaleAdjustmentWithServiceOrder'
import { giveKeptDiscount } from '@/payment/pricing/giveKeptDiscount'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { SYNCHRONIZATION_WAITING } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import type { ReturnableProduct } from '@/type/SceneSale'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

/** Takes the credit of a returnable-packaging voucher off the sale, as far as the sale carries that packaging. */
export function applyReturnableVoucher(sequential: string): AppThunk<Promise<void>> {
  return runSaleCommand(
    async (dispatch, getState) => {
      // This refusal returns before the try block, so the status is left as it is and the Portal
      // is not asked.
      if (dispatch(refuseSaleAdjustmentWithServiceOrder())) return
      dispatch(setInteractiveHuman(''))
      const fetchVoucher = underVeil('Consultando o vale-desconto...', () => fetchReturnableVoucher(sequential))
      try {
        const products = await withUnsentUse(await dispatch(fetchVoucher))
        // Read after the Portal has answered, so the check and the update below work on the sale
        // as it stands now and not as it was before the wait.
        const { returnableProductList } = getState().SceneSale
        // The barcode carries the number with leading zeros.
        const isUsed = returnableProductList.some(
          used => Number(used.sequential) === Number(sequential) && Number(used.used) > 0,
        )
        // Thrown instead of returned, so the message takes the same way to the operator as a
        // failed request.
        if (isUsed) throw validationError(`O vale-desconto de identificador ${sequential} já foi utilizado.`)

        const taken = takeVoucher(products, getState().SceneSale.productList)
        dispatch(
          updateSaleReducer({
            productList: taken.productList,
            returnableProductList: [...returnableProductList, ...taken.products],
          }),
        )
        // With nothing covered the value is 0 and the discount is left alone.
        if (taken.value > 0) await dispatch(giveKeptDiscount('returnableDiscount', taken.value))
      } catch (error) {
        dispatch(updateSaleReducer({ interactiveError: escapeHtml(describePortalFailure(error)) }))
      } finally {
        // Runs after success and failure alike, so the operator can go on paying without the
        // voucher.
        dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }))
      }
    },
    { joinAs: 'applyReturnableVoucher' },
  )
}

/** The voucher with what sales took from it that are still on their way to the Portal. */
async function withUnsentUse(products: readonly ReturnableProduct[]): Promise<ReturnableProduct[]> {
  const unsent = db.document.where('synchronization').equals(SYNCHRONIZATION_WAITING)
  const sales = await unsent.filter(({ status }) => status === 'active').toArray()
  const known = sales.flatMap(({ returnable_data }) => parseJson<ReturnableProduct[]>(returnable_data, []))
  // The number is compared as a number, since it may come with leading zeros or as text. The
  // product belongs to the key because one voucher can list several packagings.
  const identify = ({ idreturnablecontrol, sequential, idproduct }: ReturnableProduct) =>
    [idreturnablecontrol, Number(sequential), idproduct].join()
  return products.map(product => {
    const same = known.filter(use => identify(use) === identify(product))
    // The highest count is taken, not the sum, because each use is stored with the earlier ones
    // included. If one sale left it at 2 and the next took 1 more, the documents say 2 and 3, and
    // 3 is right where 5 would be wrong.
    return { ...product, used: Math.max(...[product, ...same].map(({ used }) => Number(used ?? 0))) }
  })
}

/** The units of the voucher that the sale's lines cover, each line's units once. */
function takeVoucher(products: readonly ReturnableProduct[], productList: readonly SaleProduct[]) {
  // A copy, since the entries are replaced below and the array in the store must stay as it is.
  const lines = [...productList]
  const kept: ReturnableProduct[] = []
  let value = 0
  for (const product of products) {
    // What is still free on the voucher: of 6 units with 1 used and 2 returned, 3 are left.
    let left = product.quantity - Number(product.used ?? 0) - Number(product.returned ?? 0)
    let taken = 0
    let first: number | null = null
    for (const [index, line] of lines.entries()) {
      if (line.cancelled || line.idproductreturnable !== product.idproduct || left <= 0) continue
      const used = line.returnableUsedQuantity ?? 0
      // A line gives at most what no voucher has covered yet. With 5 units left and a line of 3 of
      // which 1 is covered, 2 are taken and 3 go on to the next line.
      const units = Math.min(left, line.quantity - used)
      if (units <= 0) continue
      // Written back at once, so that the next product of the voucher sees these units as covered.
      lines[index] = { ...line, returnableUsedQuantity: used + units }
      left -= units
      taken += units
      first ??= index
    }
    const line = lines[first ?? -1]
    // A product that no line covers is left out, so it does not count as used in this sale.
    if (first === null || !line) continue
    value += taken * Number(product.price)
    // Adds to the earlier uses instead of replacing them, which is what the reading of unsent
    // documents relies on.
    const used = { ...product, used: Number(product.used ?? 0) + taken }
    // The record goes to the first covered line alone, even when several lines gave units, so the
    // use is not written down twice.
    lines[first] = { ...line, returnableVouchers: [...(line.returnableVouchers ?? []), used] }
    kept.push(used)
  }
  return { productList: lines, products: kept, value: roundDecimals(value, 2) }
}
