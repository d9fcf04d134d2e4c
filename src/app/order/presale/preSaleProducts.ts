/**
 * On the waiter's pad the Portal holds the comanda: each change of a line goes there, and the lines are read back. Taking a
 * dish off asks for no permission; what the kitchen reads of it is the Portal's.
 */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { validationError } from '@/helper/Function/errors'
import { parseNumber } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { changeKnownPreSale } from '@/order/portal/changeKnownPreSale'
import { fetchPreSaleItems, postPreSaleChange, REPEATEDLY } from '@/order/portal/preSaleCalls'
import { isAborted, noticePreSaleFailure, reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { isPizzaItem } from '@/order/rules/isPizzaItem'
import { withSerializedPizzaSnapshot } from '@/order/rules/pizzaSnapshotText'
import { isComboItem } from '@/payment/pricing/comboLines'
import { isValidItemQuantity } from '@/payment/pricing/itemLimits'
import { priceByQuantity } from '@/payment/pricing/wholesalePrices'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { STATUS_LISTING_PRESALE_PRODUCTS } from '@/type/sale'
import { loadPreSale } from './loadPreSale'

const CHANGED = 'Produto alterado com sucesso!'

/**
 * With clearFirst the old lines vanish at once, so those of another presale are not shown during
 * the wait. After a change of a line it is false, and the old lines stay until the new ones
 * replace them.
 */
export function listPreSaleProducts(clearFirst = true): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (clearFirst) dispatch(updateSaleReducer({ productList: [] }))
    const preSale = getState().SceneSale.selectedPreSale
    if (!preSale) return
    try {
      const items = await dispatch(awaitPortal(() => fetchPreSaleItems(preSale)))
      const { selectedPreSale } = getState().SceneSale
      // The operator may have moved to another presale during the wait; the late answer is then
      // dropped. The selection is read again for this, and its fresh copy is the one that gets the
      // new total.
      if (selectedPreSale?.idpresale !== preSale.idpresale) return
      const loaded = items.productList.map(line => ({ ...line, isOld: true }))
      const priced = priceByQuantity(getState(), loaded)
      dispatch(
        updateSaleReducer({
          productList: priced,
          selectedPreSale: { ...selectedPreSale, totalquantity: parseNumber(items.totalquantity) },
        }),
      )
      // Runs after the screen has its lines. It handles its own failed post, so a price that could
      // not be sent is not shown as a failed listing.
      await syncWholesalePrices(loaded, priced)
    } catch (error) {
      if (!isAborted(error)) noticePreSaleFailure('Erro ao listar produtos da pré-venda', error)
    }
  }
}

export function showPreSaleProducts(): AppThunk<Promise<void>> {
  return runSaleCommand(async dispatch => {
    dispatch(updateSaleReducer({ saleStatus: STATUS_LISTING_PRESALE_PRODUCTS }))
    await dispatch(listPreSaleProducts())
  })
}

/** Sends the prices that the wholesale rule changed. What fails is sent again when the lines are next read. */
export async function syncWholesalePrices(loaded: readonly SaleProduct[], priced: readonly SaleProduct[]) {
  // Both lists pass through the same normalizing: a missing is_wholesale equals false and a
  // missing price_before_wholesale equals null. Without it, lines with unchanged prices would be
  // sent again.
  const describe = ({ idpresaleproduct, price, is_wholesale, price_before_wholesale }: SaleProduct) => ({
    idpresaleproduct,
    price,
    is_wholesale: Boolean(is_wholesale),
    price_before_wholesale: price_before_wholesale ?? null,
  })
  const before = loaded.map(line => JSON.stringify(describe(line)))
  // Lines are compared by position, so both lists must have the same order and length. A line
  // loaded at 10 and priced at 8 is sent; one that stays at 10 with the same flags is not. Lines
  // without an idpresaleproduct are left out, as the Portal could not tell which one is meant.
  const products = priced
    .map(describe)
    .filter((change, index) => change.idpresaleproduct && JSON.stringify(change) !== before[index])
  if (products.length === 0) return
  try {
    await postPreSaleChange('/presale/product/wholesale', { products })
  } catch (error) {
    reportPreSaleFailure('Erro ao gravar o preço de atacado na pré-venda', error)
  }
}

/** `quantity` is what was just added, also when the line has accumulated more. */
export function insertPreSaleProduct(line: SaleProduct, quantity = line.quantity): AppThunk<Promise<unknown>> {
  return (dispatch, getState) => {
    // Read when the thunk is dispatched, not when the command gets to run: the line goes to the
    // presale that was selected at the moment of entry.
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const insert = async () => {
      // These checks throw inside the change itself, so they end in the catch of changeLines like
      // a refusal by the Portal.
      if (!sale.selectedPreSale) throw validationError('Nenhuma pré-venda selecionada para incluir o produto.')
      if (!isValidItemQuantity(quantity)) throw validationError('Quantidade inválida para o produto.')
      // More of a line that the Portal knows is a new addition: under the old identity it would pass for a repetition.
      const { idpresaleproduct: _stored, ...added } = { ...line, internal_uuid: crypto.randomUUID() }
      // When 1 is added to a line that now stands at 3, productdata carries 3 while quantity says
      // 1, the part that is new. Pizza and combo lines are sent with accumulate false whatever the
      // setting.
      const request = {
        idpresale: sale.selectedPreSale.idpresale,
        identificator: sale.preSaleIdentificator,
        productdata: JSON.stringify(withSerializedPizzaSnapshot(added)),
        accumulate: Boolean(settings.general.accumulateProductQuantity) && !isPizzaItem(line) && !isComboItem(line),
        customercpfcnpj: sale.customerCpfCnpj,
        customername: sale.customerName,
        quantity,
      }
      return postPreSaleChange('/presale/product/insert', request, REPEATEDLY)
    }
    return dispatch(changeLines(insert, 'Produto incluído com sucesso!', 'Erro ao incluir produto na pré-venda'))
  }
}

export function increasePreSaleProduct(line: SaleProduct): AppThunk<unknown> {
  // Only the line's id is sent. The new quantity reaches the screen with the lines that
  // changeLines reads back.
  const increase = () => postPreSaleChange('/presale/product/incrase', { idpresaleproduct: line.idpresaleproduct })
  return changeLines(increase, CHANGED, 'Erro ao incrementar produto na pré-venda')
}

/** A last unit, or something weighed, can only be removed. */
export function decreasePreSaleProduct(line: SaleProduct): AppThunk<unknown> {
  // A line of 3 UN is decreased by the Portal. One of 1 UN, or 2.5 in another unit, goes to the
  // removal dialog instead, so a quantity does not drop to zero or below this way.
  if (!isCountedLine(line) || line.quantity <= 1) return removePreSaleProduct(line)
  const decrease = () => postPreSaleChange('/presale/product/decrase', { idpresaleproduct: line.idpresaleproduct })
  return changeLines(decrease, CHANGED, 'Erro ao subtrair produto na pré-venda')
}

/**
 * The line's own unit decides; product_unit is consulted only when unit is null or undefined.
 */
export function isCountedLine({ unit, product_unit }: SaleProduct): boolean {
  return (unit ?? product_unit) === 'UN'
}

/**
 * Only opens the dialog and returns, so a caller that awaits it does not wait for the removal. The
 * request is sent when the operator confirms.
 */
export function removePreSaleProduct(line: SaleProduct): AppThunk {
  return dispatch => {
    const { idpresaleproduct, product_name } = line
    const remove = () => postPreSaleChange('/presale/product/delete', { idpresaleproduct })
    const confirm = () =>
      dispatch(changeLines(remove, 'Produto removido com sucesso!', 'Erro ao remover produto da pré-venda'))
    dispatch(
      dialogShow({
        title: 'Remover produto',
        text: `Deseja remover o produto ${escapeHtml(product_name)}?`,
        buttons: [
          { text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape' },
          { text: 'Sim, remover', color: 'success', icon: 'check', hotkey: 'enter', onClick: confirm },
        ],
      }),
    )
  }
}

/** Sends a line that was edited. */
export function updatePreSaleProduct(line: SaleProduct, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  return async dispatch => {
    const product = withSerializedPizzaSnapshot(line)
    try {
      // Unlike changeLines, this does not run as a sale command and does not store the returned
      // stamp itself.
      await dispatch(awaitPortal(() => postPreSaleChange('/presale/product/update', { product })))
      // Runs only once the Portal has accepted the line. It is inside the try, so an error thrown
      // by done is also told as a failed update.
      await done()
    } catch (error) {
      noticePreSaleFailure('Erro ao atualizar produto na pré-venda', error)
    }
    // Reached after success and failure alike, so a refused edit is replaced by what the Portal
    // holds.
    await dispatch(listPreSaleProducts(false))
  }
}

/** The screen then shows what the Portal holds, also after a refusal. */
function changeLines(
  change: () => Promise<Pick<PreSale, 'update'>>,
  success: string,
  failure: string,
): AppThunk<Promise<unknown>> {
  return runSaleCommand(async (dispatch, getState) => {
    // Taken before the wait, so the stamp is stored on the presale that was changed even if the
    // selection moves meanwhile.
    const { selectedPreSale } = getState().SceneSale
    try {
      const stamp = await dispatch(awaitPortal(change))
      // The change gives the presale a new update stamp. It is stored before anything else,
      // because a whole save sends the known stamp along as lastUpdate.
      if (selectedPreSale) await dispatch(changeKnownPreSale(selectedPreSale.idpresale, stamp))
      showFastMessage(success)
      await dispatch(listPreSaleProducts(false))
    } catch (error) {
      noticePreSaleFailure(failure, error)
      // Not awaited: the entry of the product ends first.
      if (selectedPreSale) void dispatch(loadPreSale())
    }
  })
}
