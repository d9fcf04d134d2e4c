/*
 * Draws one line of the sale with its photo, price, discounts and quantity, and turns touches into
 * dispatched actions that find the line by its uuid. While a line is being selected, the button
 * that selects takes the place of those that change the quantity or remove the line.
 */
import { memo } from 'react'
import { Button } from '@/core/kit/Button'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import { isWeighedLine } from '@/helper/Function/product/units'
import { getDiscountWithoutCombo, isComboItem } from '@/payment/pricing/comboLines'
import { cancelSaleItem } from '@/sale/engine/line/cancelSaleItem'
import { decreaseProductQuantity, increaseProductQuantity } from '@/sale/engine/line/changeQuantity'
import { ProductPhoto } from '@/sale/screen/ProductPhoto'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import { STATUS_WAITING_PRODUCT_DISCOUNT_VALUE } from '@/type/sale'

/**
 * The memo compares props by identity: a line changed in place would not be drawn again, while the
 * settings read from the store still redraw it.
 */
export const CartLine = memo(function CartLine({ line, isSelecting }: { line: SaleProduct; isSelecting: boolean }) {
  const dispatch = useAppDispatch()
  const hasPhoto = useAppState(state => state.HelperSettings.general.showProductPhoto)
  const offersSteps = useAppState(state => state.HelperSettings.general.showIncraseDecraseButtons)
  const { internal_uuid: uuid, quantity, price } = line
  const isWeighed = isWeighedLine(line)
  // A weighed quantity has no steps, whatever the setting says.
  const hasSteps = offersSteps && !isWeighed && !isSelecting
  const discount = getDiscountWithoutCombo(line, line.total_discount ?? 0)
  const vipDiscount = line.total_vip_discount ?? 0

  // The action is made on the click, not while drawing.
  const control = (icon: string, label: string, act: () => AppThunk<unknown>) => (
    <Button color="light" icon={icon} aria-label={label} keepsFocusAway onClick={() => dispatch(act())} />
  )
  // The uuid and the status go in one update, so the discount is never asked for without its line.
  const select = () =>
    dispatch(
      updateSaleReducer({ selectedProductInternalUuid: uuid, saleStatus: STATUS_WAITING_PRODUCT_DISCOUNT_VALUE }),
    )
  // A weighed line shows its total, 20 times 0.5 as 10, a counted one the price of a single piece.
  return (
    <div className="CartLine">
      {hasPhoto && <ProductPhoto address={line.urlphoto} />}
      <strong className="name">{line.product_name}</strong>
      <div className="price">
        <span>{formatMoney(isWeighed ? price * quantity : price)}</span>{' '}
        {discount > 0 && <span className="discount">- {formatMoney(discount)}</span>}{' '}
        {vipDiscount > 0 && <span className="discount">Desconto VIP - {formatMoney(vipDiscount)}</span>}
      </div>
      <div className="quantity">
        {hasSteps && control('minus', 'Diminuir', () => decreaseProductQuantity(null, uuid))}
        <span>{isWeighed ? formatNumber(quantity, line.product_unit === 'MT' ? 2 : 3) : quantity}</span>
        {hasSteps && control('plus', 'Aumentar', () => increaseProductQuantity(null, uuid))}
      </div>
      {!isSelecting && control('trash-alt', 'Remover', () => cancelSaleItem(null, false, uuid))}
      {isSelecting && !isComboItem(line) && <Button text="Selecionar" size="lg" keepsFocusAway onClick={select} />}
    </div>
  )
})
