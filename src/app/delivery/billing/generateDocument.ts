import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { createFood99Instance } from '@/delivery/food99/Food99Integration'
import { createIFoodInstance } from '@/delivery/ifood/createIFoodInstance'
import { updateOrderDetail } from '@/delivery/ifood/fetchOrderDetail'
import { getStoredOrder, type OrderRow } from '@/delivery/order/listOrders'
import { dialogCashierClosed, hasOpenCashier, isCashierControlActive } from '@/helper/Function/cashier/openCashier'
import { sleep } from '@/helper/Function/sleep'
import { readSavedSale } from '@/sale/state/savedSale'
import { billFood99Order } from './billFood99Order'
import { billIFoodOrder } from './billIFoodOrder'
import type { BillingFailure, BillingOptions } from './DeliveryBillingRequest'

const VEIL_OWNER = 'delivery-billing'
/** So long the Portal may take to tell what a 99Food order has become. */
const READING_MS = 5000
const SALE_IN_PROGRESS =
  'Há uma venda em andamento neste caixa. Finalize ou cancele a venda antes de gerar o cupom do pedido.'

/** A billing works on the terminal's one sale. After a start that is only on the disk, until the sale scene is opened. */
function isSaleInProgress({ SceneSale }: AppState): boolean {
  const { productList = [], paymentList = [] } = SceneSale.saleInitialized ? SceneSale : (readSavedSale() ?? {})
  return productList.length > 0 || paymentList.length > 0
}

interface GenerateOptions extends BillingOptions {
  /** Takes a 99Food order from the terminal that holds its claim. */
  force?: boolean
}

/**
 * Bills an order of either marketplace: never over a customer's sale, and never without an open cashier, whose closing
 * counts it.
 */
export function generateDocument(row: OrderRow, options: GenerateOptions = {}): AppThunk<Promise<BillingFailure>> {
  return async (dispatch, getState) => {
    const { isExternal } = options
    const refuse = (title: string, text: string) => {
      if (!isExternal) dispatch(dialogShow({ title, text }))
      return new Error(text)
    }
    if (isSaleInProgress(getState())) return refuse('Venda em andamento', SALE_IN_PROGRESS)
    if (!isExternal) dispatch(setLoading(true, 'Gerando cupom...', true, VEIL_OWNER))
    try {
      if (isCashierControlActive(getState()) && !(await hasOpenCashier(getState()))) {
        if (!isExternal) dispatch(dialogCashierClosed())
        return new Error('O caixa está fechado.')
      }
      if (!isExternal) {
        const reading =
          'idifoodorder' in row
            ? updateOrderDetail(dispatch(createIFoodInstance()), row.idifoodorder)
            : Promise.race([dispatch(createFood99Instance()).updateOrderDetail(row.idfood99order), sleep(READING_MS)])
        await reading.catch(error => console.error('Pedido não relido antes do cupom:', error))
      }
      const order = (await getStoredOrder(row)) ?? row
      const takeOver = () => dispatch(generateDocument(row, { ...options, force: true }))
      return await dispatch(
        'idifoodorder' in order ? billIFoodOrder(order, options) : billFood99Order(order, options, takeOver),
      )
    } finally {
      if (!isExternal) dispatch(setLoading(false, '', true, VEIL_OWNER))
    }
  }
}
