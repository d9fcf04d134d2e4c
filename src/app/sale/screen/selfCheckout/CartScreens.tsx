/*
 * Builds the guest's cart, the product search and the choice of a line on the same GuestScreen
 * frame. The tiles mostly move the sale on by writing another saleStatus or by dispatching a
 * thunk, and draw no dialog themselves. The search and the choice of a line share one way out,
 * BackToCart.
 */
import { DrawPerFrame } from '@/core/kit/DrawPerFrame'
import { useAppDispatch, useAppState } from '@/core/store'
import { SelectionGrid } from '@/sale/screen/selection/SelectionGrid'
import { lineFields } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_CONFIRMING_CURRENT_SALE_CANCELATION, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { countActiveItems } from './activeItems'
import { askSelfCheckoutBarcode } from './askSelfCheckoutBarcode'
import { CartList } from './CartList'
import { askSelfCheckoutCpf, finishSelfCheckoutPurchase } from './finishSelfCheckoutPurchase'
import { GuestScreen } from './GuestScreen'
import { Tile } from './Tile'

/**
 * CartScreen appends 1.5fr for its fourth tile, which makes the finishing one half as wide again
 * as the others. On the other two screens the single tile fills the first third.
 */
const THIRDS = 'repeat(3, 1fr)'

export function CartScreen() {
  return (
    <GuestScreen title="Carrinho" hasAdminAccess hasTotal columns={`${THIRDS} 1.5fr`} tiles={<CartTiles />}>
      <DrawPerFrame>
        <CartList />
      </DrawPerFrame>
    </GuestScreen>
  )
}

function CartTiles() {
  const dispatch = useAppDispatch()
  // Cancelled lines don't count, so a cart whose lines were all cancelled can't be finished. Going
  // from 3 lines to 4 leaves this value as it was.
  const isEmpty = useAppState(state => countActiveItems(state.SceneSale.productList) === 0)
  // Nothing is cancelled at this touch: the sale only enters the status in which the cancellation
  // is confirmed.
  const cancel = () => dispatch(updateSaleReducer({ saleStatus: STATUS_CONFIRMING_CURRENT_SALE_CANCELATION }))
  return (
    <>
      <Tile text="Cancelar<br/>compra" color="danger" icon="times-circle" onTouch={cancel} />
      <Tile text="Informar<br/>CPF" icon="user" onTouch={() => dispatch(askSelfCheckoutCpf())} />
      <Tile text="Digitar<br/>produto" icon="barcode" onTouch={() => dispatch(askSelfCheckoutBarcode())} />
      <Tile
        text="Finalizar<br/>compra"
        color="success"
        icon="arrow-circle-right"
        disabled={isEmpty}
        onTouch={() => dispatch(finishSelfCheckoutPurchase())}
      />
    </>
  )
}

export function SearchScreen() {
  return (
    <GuestScreen columns={THIRDS} tiles={<BackToCart />}>
      <SelectionGrid />
    </GuestScreen>
  )
}

/** Where the staff chooses the line that gets a discount. */
export function SelectItemScreen() {
  return (
    <GuestScreen title="Selecione o item" columns={THIRDS} tiles={<BackToCart />}>
      <CartList isSelecting />
    </GuestScreen>
  )
}

function BackToCart() {
  const dispatch = useAppDispatch()
  // The status and the input line's fields change in one dispatch, so no state in between pairs
  // the cart with what was left on the input line.
  const goBack = () => dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, ...lineFields('') }))
  return <Tile text="Voltar ao carrinho" color="danger" icon="circle-left" onTouch={goBack} />
}
