/*
 * Gives the guest two ways on from the receipt. Asking for the e-mail only changes the status, so
 * the sale's data stay at hand, while finishing resets the sale. GuestScreen gets neither title
 * nor content, which leaves its card empty.
 */
import { useAppDispatch } from '@/core/store'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_CUSTOMER_EMAIL } from '@/type/sale'
import { GuestScreen } from './GuestScreen'
import { Tile } from './Tile'

/** The answers under the receipt that the screen printer shows. */
export function ReceiptScreen() {
  const dispatch = useAppDispatch()
  const askEmail = () => dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_CUSTOMER_EMAIL }))
  const tiles = (
    <>
      <Tile text="Enviar por e-mail" icon="envelope-open-text" onTouch={askEmail} />
      <Tile text="Finalizar" color="success" icon="thumbs-up" onTouch={() => dispatch(resetSaleState())} />
    </>
  )
  return <GuestScreen tiles={tiles} />
}
