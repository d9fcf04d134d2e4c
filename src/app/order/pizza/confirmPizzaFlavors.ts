/*
 * Checks the chosen flavours against those the size offers now, keeps them as the sale's pizza
 * draft and hands over to `confirmProduct`. A failed check returns its message and leaves the sale
 * as it was.
 */
import type { AppThunk } from '@/core/store'
import { getPizzaFlavorsForSize, validatePizzaFlavors } from '@/order/rules/pizzaFlavors'
import { cleanPizzaNote } from '@/order/rules/pizzaPrice'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { confirmProduct } from '@/sale/item/confirmProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { ChosenFlavor } from '@/type/pizza'
import { STATUS_WAITING_PIZZA_ASSEMBLY } from '@/type/sale'

type Outcome = { ok: true } | { ok: false; message: string }

/** Takes the builder's choice and goes on to the complements, or to the line. No outcome once the builder has closed. */
export function confirmPizzaFlavors(choice: {
  selection: readonly ChosenFlavor[]
  note: string
}): AppThunk<Promise<Outcome | undefined>> {
  return runSaleCommand<Outcome | undefined>(
    async (dispatch, getState) => {
      const size = await getPizzaFlavorsForSize(getState().SceneSale.product?.idproduct)
      // Read after the await, since the operator may have left the builder while the flavours were
      // loading; writing the draft then would bring back a dropped pizza.
      if (getState().SceneSale.saleStatus !== STATUS_WAITING_PIZZA_ASSEMBLY) return undefined
      const checked = validatePizzaFlavors(choice.selection, size)
      if (!checked.ok) return checked
      const note = cleanPizzaNote(choice.note) ?? ''
      const pizzaDraft = { flavors: checked.flavors, note }
      // Complements and price of an earlier pass are cleared; `buildAssembledPizza` works the
      // price out from the flavours and complements.
      dispatch(updateSaleReducer({ pizzaDraft, productNote: note, productComplements: null, productPrice: 0 }))
      await dispatch(confirmProduct())
      return { ok: true }
    },
    { joinAs: 'confirmPizzaFlavors' },
  )
}
