/*
 * Shows how much is ordered and what it comes to, and opens the order by changing the sale's
 * status. CatalogOrderDialog watches for that same status, so nothing else has to pass between the
 * two.
 */
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { isTableClosed } from '@/order/table/callWaiter'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_LISTING_PRESALE_PRODUCTS } from '@/type/sale'
import { countOrderedItems } from './billFigures'

export function CatalogOrderButton() {
  const dispatch = useAppDispatch()
  const isClosed = useAppState(isTableClosed)
  // Cancelled lines are left out and a weighed line counts as one: 2 units of one product and 0.35
  // KG of another give 3.
  const count = useAppState(state => countOrderedItems(state.SceneSale.productList))
  const total = useAppState(state => state.SceneSale.totalFinal)
  return (
    <button
      type="button"
      className="CatalogOrderButton"
      onClick={() => dispatch(updateSaleReducer({ saleStatus: STATUS_LISTING_PRESALE_PRODUCTS }))}
    >
      <span>
        <strong>{isClosed ? 'Minha conta' : 'Meu pedido'}</strong>
        <span className="count">
          {count.toLocaleString('pt-BR')} {count === 1 ? 'item' : 'itens'}
        </span>
      </span>
      <output>{formatMoney(total)}</output>
    </button>
  )
}
