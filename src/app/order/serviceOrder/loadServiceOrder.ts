/*
 * Brings a service order from the Portal into the open sale, whole or not at all. A load checks
 * the sale and the unsent documents, reserves the order, checks again and fills the sale in one
 * update. Each step refuses by throwing, and a single catch shows the reason and releases what was
 * reserved. It runs as a sale command, and the sale is checked once more before the update because
 * it may have changed during the waits.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { fetchServiceOrder } from '@/order/portal/fetchServiceOrder'
import { releaseServiceOrder } from '@/order/portal/releaseServiceOrder'
import { findUnsentServiceOrderDocument } from '@/order/rules/findUnsentServiceOrderDocument'
import { isPizzaSize } from '@/order/rules/isPizzaSize'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { leaveSaleCommand, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { buildSaleProduct } from '@/sale/item/buildSaleProduct'
import { withCustomer } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { toCents } from '@/sale/totals/splitCents'
import type { UserRecord } from '@/type/database'
import type { ServiceOrder, WholeServiceOrder } from '@/type/orders'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { mapServiceOrderItems } from './mapServiceOrderItems'
import { cancelServiceOrderEntry, canLoadServiceOrder, parseServiceOrderCode } from './serviceOrderEntry'

/** Opens the service order with this number into the sale; false when it could not, and nothing stays reserved. */
export function loadServiceOrder(text: string): AppThunk<Promise<boolean>> {
  return async dispatch => {
    const code = parseServiceOrderCode(text)
    // The comparison with true turns whatever else the command may give back into false, so
    // callers get a plain boolean.
    if (code !== null) return (await dispatch(runSaleCommand(load(code), { joinAs: 'loadServiceOrder' }))) === true
    dispatch(updateSaleReducer({ interactiveError: 'Informe o número da OS (somente números).' }))
    return false
  }
}

function load(code: number): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    // Declared outside the try so that the catch can tell whether there is an order to give back.
    let reserved: WholeServiceOrder | null = null
    try {
      checkSale(getState())
      // With the number alone, before the Portal is asked: an order already billed here is refused
      // without being reserved.
      await checkNotBilled({ code })
      const { serviceOrderSupervisorId } = getState().SceneSale
      reserved = await dispatch(underVeil('Carregando OS...', () => fetchServiceOrder(code, serviceOrderSupervisorId)))
      // Without an order there is nothing to fill or release, and this path shows no dialog of its
      // own.
      if (!reserved) return false
      // Now the order's id is known as well, which also finds a document that does not carry the
      // number typed.
      await checkNotBilled(reserved)
      await dispatch(fillSale(reserved))
      showFastMessage(`OS nº ${escapeHtml(reserved.code)} carregada.`, 'success')
      return true
    } catch (error) {
      // Done for every failure that lands here, also those from before the reservation.
      dispatch(cancelServiceOrderEntry())
      dispatch(dialogShow({ title: 'Não foi possível carregar a OS', text: escapeHtml(getErrorMessage(error)) }))
      if (!reserved) return false
      // The next customer does not wait until it is given back.
      dispatch(leaveSaleCommand())
      // The release is still awaited, so the caller gets false only after it, although the sale
      // command has already been left.
      await dispatch(releaseServiceOrder(reserved))
      return false
    }
  }
}

/**
 * Turns the refusal text into an error, so that both calls, before the fetch and before the
 * update, end in the same catch.
 */
function checkSale({ HelperSettings, SceneSale }: AppState): void {
  const refusal = canLoadServiceOrder(HelperSettings, SceneSale)
  if (refusal) throw new Error(refusal)
}

async function checkNotBilled(order: Partial<ServiceOrder>): Promise<void> {
  if (!(await findUnsentServiceOrderDocument(order))) return
  throw new Error(
    `A OS nº ${order.code} já foi cobrada neste caixa e o documento ainda não foi enviado ao Portal. Aguarde a sincronização.`,
  )
}

function fillSale(order: WholeServiceOrder): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Items, customer and seller name are left out of the order kept in the state: they enter the
    // sale as lines, customer and seller.
    const { items: _items, customer, usersellername: _seller, ...serviceOrder } = order
    const userSeller = await resolveServiceOrderSeller(order)
    const productList = await mapServiceOrderItems({
      serviceorder: order,
      productsById: await readProducts(order),
      mountProduct: product => buildSaleProduct(getState(), { product, entryMethod: 'imported' }),
      userSeller,
    })
    // The seller, the products and the lines were awaited since the first check. No await follows
    // before the update, so nothing can change the sale between this check and that.
    checkSale(getState())
    // The seller and the customer are replaced only when the order names them. The supervisor id
    // was used for the fetch and is cleared, so it does not carry over to another order.
    dispatch(
      updateSaleReducer({
        productList,
        alteredProductIndexList: [],
        selectedProductListIndex: null,
        serviceOrder,
        serviceOrderSupervisorId: null,
        saleStartedAt: trustedNow(),
        saleStatus: STATUS_WAITING_PRODUCT,
        ...(userSeller && { userSeller }),
        ...(customer && withCustomer(getState().SceneSale, customer)),
      }),
    )

    // Read after the update, because this is the total that the sale itself arrived at. Cents are
    // compared, so fractions of floating point don't count as a difference.
    const { totalFinal } = getState().SceneSale
    if (toCents(totalFinal) === toCents(order.totalserviceorder)) return
    const totals = `OS: ${order.totalserviceorder}. Caixa: ${totalFinal}`
    reportError('high', 'service-order', `Total da OS ${order.code} não fechou no caixa. ${totals}`)
    // The lines are already in the sale, so it is emptied before the error leads to the dialog and
    // the release.
    await dispatch(resetSaleState())
    throw new Error('O total da OS não fechou no caixa. Confira a OS no Portal e tente novamente.')
  }
}

/** A seller whom this terminal doesn't know still gets the sale, under the name that the order gives. */
async function resolveServiceOrderSeller({
  iduserseller: iduser,
  usersellername,
}: WholeServiceOrder): Promise<UserRecord | null> {
  // An order without a seller gives null, and the sale keeps the seller it has.
  if (!iduser) return null
  return (await db.user.get(iduser)) ?? ({ iduser, name: usersellername } as UserRecord)
}

/**
 * Products unknown here are left out instead of refused: mapServiceOrderItems refuses them later
 * and can name the item. Pizzas are refused at once.
 */
async function readProducts({ items }: WholeServiceOrder) {
  // Items without a product id are skipped, and bulkGet gives undefined for an id that it does not
  // find, hence the filter below.
  const found = await db.product.bulkGet(items.flatMap(({ idproduct }) => idproduct ?? []))
  const products = found.filter(product => product !== undefined)
  for (const { idproduct, name } of products) {
    if (await isPizzaSize(idproduct)) {
      throw new Error(`O item "${name}" da OS é uma pizza e não pode ser faturado pela OS.`)
    }
  }
  // Two items with the same product share one entry, and both find it by its id.
  return new Map(products.map(product => [product.idproduct, product]))
}
