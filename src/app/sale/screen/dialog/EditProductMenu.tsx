/*
 * Offers the quantity or the price of a chosen line for change, as long as the sale is in the
 * status of this menu. The line is known by its index in the sale state, and both ways hand that
 * index on; leaving goes through resetProduct.
 */
import { OptionList } from '@/core/kit/OptionList'
import { useAppDispatch, useAppState } from '@/core/store'
import { isPizzaItem } from '@/order/rules/isPizzaItem'
import { editLineQuantity } from '@/sale/engine/line/changeQuantity'
import { resetProduct } from '@/sale/item/resetProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_CHOOSING_PRODUCT_FIELD_TO_EDIT, STATUS_WAITING_PRODUCT_PRICE } from '@/type/sale'
import { StatusDialog } from './StatusDialog'

/** What to change on a line that is in the sale already. */
export function EditProductMenu() {
  const dispatch = useAppDispatch()
  // Without a chosen line the index is -1, where productList has no entry: line is then undefined
  // and the price option stays hidden.
  const index = useAppState(state => state.SceneSale.selectedProductListIndex ?? -1)
  const line = useAppState(state => state.SceneSale.productList[index])
  const leave = () => dispatch(resetProduct())
  // Clears productPrice along with the change of status, so that no earlier price stands there
  // when the new one is asked for.
  const editPrice = () =>
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_PRODUCT_PRICE,
        selectedProductListEditingIndex: index,
        productPrice: null,
      }),
    )
  return (
    <StatusDialog status={STATUS_CHOOSING_PRODUCT_FIELD_TO_EDIT} title="Editar produto" size="sm">
      <OptionList
        onCancel={leave}
        options={[
          { text: 'Quantidade', icon: 'boxes', hotkey: '1', onClick: () => dispatch(editLineQuantity(index)) },
          { text: 'Preço', icon: 'tag', hotkey: '2', hidden: !line || isPizzaItem(line), onClick: editPrice },
          { text: 'Voltar', color: 'danger', icon: 'undo', separatorBefore: true, onClick: leave },
        ]}
      />
    </StatusDialog>
  )
}
