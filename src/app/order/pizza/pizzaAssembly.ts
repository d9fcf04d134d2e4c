/** A pizza on its way into the sale: whether it may be sold, its size, and the line that it becomes. */

import type { AppState, AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { parseNumber, parsePositiveNumber } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { PIZZA_QUANTITY_MESSAGE } from '@/order/rules/isPizzaItem'
import { isPizzaSize } from '@/order/rules/isPizzaSize'
import { getPizzaFlavorsForSize, reconcilePizzaFlavors, validatePizzaFlavors } from '@/order/rules/pizzaFlavors'
import { buildPizzaSnapshot, flattenPizzaComplements } from '@/order/rules/pizzaPrice'
import { askForEntry } from '@/sale/item/askForEntry'
import { resetProduct } from '@/sale/item/resetProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { ProductRecord } from '@/type/database'
import type { ChosenFlavor, PizzaSnapshot } from '@/type/pizza'
import type { ProductComplementSelection } from '@/type/SaleProduct'
import * as is from '@/type/sale'

/** False for a product that is no pizza. True when the builder opened, and also when the pizza was refused. */
export function openPizzaAssembly(product: ProductRecord): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    // Every scan asks, so the sizes in memory answer before the database does.
    const size = (await isPizzaSize(product.idproduct)) && (await getPizzaFlavorsForSize(product.idproduct))
    if (!size) return false
    const noFlavors = `Nenhum sabor disponível para ${product.name}. Confira o cadastro de pizzas.`
    const refusal = refusePizza(getState()) ?? (size.flavors.length ? null : noFlavors)
    const entry = {
      product,
      pizzaDraft: { flavors: [], note: '' },
      productNote: null,
    }
    dispatch(refusal ? showPizzaError(refusal) : askForEntry(is.STATUS_WAITING_PIZZA_ASSEMBLY, entry))
    return true
  }
}

function refusePizza({ SceneSale: sale, HelperSettings: { general, pizza } }: AppState): string | null {
  if (general.saleModel === is.SALEMODEL_SELFCHECKOUT) {
    return 'A venda de pizza não está disponível no autoatendimento. Chame um atendente.'
  }
  if (general.saleModel === is.SALEMODEL_CATALOG) {
    return 'A venda de pizza não está disponível no cardápio digital. Chame um atendente.'
  }
  if (pizza.enabled !== true) return 'Este caixa ainda não está liberado para vender pizza.'
  if (general.saleModel === is.SALEMODEL_PRESALECOLLECTOR && navigator.onLine === false) {
    return 'Sem conexão com o Portal: não é possível lançar pizza na comanda agora.'
  }
  if (parsePositiveNumber(sale.productTotalValue) !== null) {
    return 'Não é possível vender pizza por valor informado. Escolha o tamanho e os sabores.'
  }
  const quantity = parseNumber(sale.productQuantity) || (sale.productQuantityInformed ? 0 : 1)
  return Number.isInteger(quantity) && quantity > 0 ? null : PIZZA_QUANTITY_MESSAGE
}

/** The active products that are sizes of pizza, in the menu's order. */
export async function listPizzaSizes(): Promise<ProductRecord[]> {
  const sizes = (await db.pizzasize.toArray()).sort((a, b) => a.displayorder - b.displayorder)
  const products = await db.product.bulkGet(sizes.map(({ idproduct }) => idproduct))
  return products.flatMap(product => (product?.active ? [product] : []))
}

/** Goes on with another size, which keeps of the choice what it can. */
export function changePizzaSize(product: ProductRecord, choice: readonly ChosenFlavor[]) {
  return (async (dispatch, getState) => {
    const context = await getPizzaFlavorsForSize(product.idproduct)
    if (!context?.flavors.length)
      return { ok: false, message: `Nenhum sabor disponível para ${product.name}.` } as const
    const { kept, removed } = reconcilePizzaFlavors(choice, context)
    // The code that was typed is that of the other size.
    const size = { product, productCode: null, productComplements: null }
    if (getState().SceneSale.pizzaDraft) dispatch(updateSaleReducer(size))
    return { ok: true, selection: kept, removed, context } as const
  }) satisfies AppThunk<unknown>
}

export type AssembledPizza = { ok: true; snapshot: PizzaSnapshot; unitPrice: number } | { ok: false; message: string }

/** Checks the flavours once more, because the catalogue may have changed since they were chosen. */
export async function buildAssembledPizza(
  { SceneSale: { product, pizzaDraft }, HelperSettings }: AppState,
  complements: ProductComplementSelection | null,
): Promise<AssembledPizza> {
  const size = await getPizzaFlavorsForSize(product?.idproduct)
  const checked = validatePizzaFlavors(pizzaDraft?.flavors, size)
  if (!checked.ok) return checked
  const snapshot =
    size &&
    buildPizzaSnapshot({
      size: { idproduct: size.idproduct, name: product?.name ?? '', maxflavors: size.maxflavors },
      flavors: checked.flavors,
      options: flattenPizzaComplements(complements),
      rule: HelperSettings.pizza.priceRule,
      idpricelist: size.idpricelist,
      note: pizzaDraft?.note,
    })
  if (!snapshot) return { ok: false, message: 'Não foi possível montar a pizza. Monte de novo.' }
  return { ok: true, snapshot, unitPrice: snapshot.unit_cents / 100 }
}

/** The running price while the complements are chosen; null when no pizza is being assembled. */
export function getAssembledPizzaUnitCents(
  { SceneSale: { product, pizzaDraft }, HelperSettings }: AppState,
  complements: ProductComplementSelection | null,
): number | null {
  if (!product || !pizzaDraft) return null
  const { flavors } = pizzaDraft
  const size = { idproduct: product.idproduct, name: '', maxflavors: flavors.length }
  const options = flattenPizzaComplements(complements)
  return buildPizzaSnapshot({ size, flavors, options, rule: HelperSettings.pizza.priceRule })?.unit_cents ?? null
}

/** Drops the pizza being entered; the message is plain text. */
export function showPizzaError(message: string): AppThunk<void> {
  return dispatch => {
    dispatch(resetProduct())
    dispatch(updateSaleReducer({ interactiveError: escapeHtml(message) }))
  }
}
