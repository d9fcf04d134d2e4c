import type { AppThunk } from '@/core/store'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { ProductRecord } from '@/type/database'
import type { SaleEntry } from '@/type/SaleProduct'
import type { ComboQueueItem } from '@/type/SceneSale'
// biome-ignore lint/suspicious/noImportCycles: a weight or a combo's next child confirms the product again
import { confirmProduct } from './confirmProduct'
import { finishEntry } from './finishEntry'
import { type ComboFitting, type FittedChild, fitComboChildren } from './fitComboChildren'
import { refuseEntry } from './refuseEntry'

/** Puts the children of a combo into the sale, each as a line of its own, in place of the combo. */
export function enterCombo(combo: ProductRecord, quantity: number, price: number): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const fitting = await fitComboChildren(combo, quantity, price)
    if (!fitting.ok) {
      reportComboFailure(fitting, combo)
      dispatch(refuseEntry(fitting.userMessage))
      return
    }
    const { children } = fitting
    const comboInstanceUuid = crypto.randomUUID()
    const { productNote: note, productComplements } = getState().SceneSale
    const isMain = (child: FittedChild) => child.product.idproduct === children[0]?.product.idproduct
    const comboQueue = children.map((child, index): ComboQueueItem => {
      const sameProduct = children.filter(({ product }) => product.idproduct === child.product.idproduct)
      const isFirstOfProduct = children.indexOf(sameProduct[0] ?? child) === index
      return {
        product: child.product,
        quantity: child.quantity,
        price: child.price,
        totalDiscount: child.discountCents / 100,
        idproductcombo: combo.idproduct,
        comboInstanceUuid,
        comboName: combo.name,
        comboUnitPrice: price,
        comboQuantity: quantity,
        note,
        // What was chosen for the combo is made with its first product.
        complements: isMain(child) ? productComplements : null,
        // The stock of a product that lies on two lines is asked for once.
        stockCheckQuantity: isFirstOfProduct ? sumBy(sameProduct, same => same.quantity) : 0,
      }
    })
    dispatch(updateSaleReducer({ comboQueue }))
    await dispatch(processComboQueue())
  }
}

export function reportComboFailure(fitting: ComboFitting & { ok: false }, combo: ProductRecord): void {
  reportError(fitting.logSeverity, 'sale-inconsistency', `${fitting.logMessage}\n\nProduto:\n${JSON.stringify(combo)}`)
}

/** Makes the next child of the combo the product being entered; without one, the combo is in. */
export function processComboQueue(): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { comboQueue, productList } = getState().SceneSale
    const [child, ...waiting] = comboQueue
    if (!child) {
      const instance = productList.at(-1)?.comboInstanceUuid
      const isFirstEntry = Boolean(instance) && productList.every(line => line.comboInstanceUuid === instance)
      await dispatch(finishEntry(isFirstEntry))
      return
    }
    dispatch(
      updateSaleReducer({
        comboQueue: waiting,
        comboCurrentItem: child,
        product: child.product,
        productCode: null,
        productPrice: child.price,
        productQuantity: child.quantity,
        productQuantityInformed: true,
        productComplements: null,
        productNote: child.note,
      }),
    )
    await dispatch(confirmProduct())
  })
}

/** What a child writes on its line; null outside combos. */
export function getComboFields(child: ComboQueueItem | null): Partial<SaleEntry> {
  if (!child) return {}
  return {
    idproductcombo: child.idproductcombo,
    comboInstanceUuid: child.comboInstanceUuid,
    comboName: child.comboName,
    comboUnitPrice: child.comboUnitPrice,
    comboQuantity: child.comboQuantity,
    comboBasePrice: child.price,
    comboDiscount: child.totalDiscount,
    total_discount: child.totalDiscount,
    unit_discount: roundDecimals(child.totalDiscount / child.quantity, 8),
    stockCheckQuantity: child.stockCheckQuantity,
  }
}
