/*
 * Invites the guest to begin: a touch anywhere on the large button marks the sale as initialized.
 * It also clears a loading flag that was left standing when no scan is at work.
 */
import { useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { isScanQueueBusy } from '@/sale/item/scanQueue'
import { StoreLogo } from '@/sale/screen/StoreLogo'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { GuestMessage } from './GuestMessage'
import { GuestScreen } from './GuestScreen'

export function WelcomeScreen() {
  const dispatch = useAppDispatch()
  // Loading counts as left over only in the product status; in others it is not touched here.
  const isLeftLoading = useAppState(({ SceneSale: sale }) => sale.loading && sale.saleStatus === STATUS_WAITING_PRODUCT)
  useEffect(() => {
    // While the scan queue is busy the flag belongs to a scan under way, and clearing it would
    // show the sale as ready too early.
    if (isLeftLoading && !isScanQueueBusy()) dispatch(updateSaleReducer({ loading: false }))
  }, [dispatch, isLeftLoading])
  return (
    <GuestScreen hasAdminAccess>
      <button
        type="button"
        className="WelcomeScreen"
        onMouseDown={event => event.preventDefault()}
        onClick={() => dispatch(updateSaleReducer({ saleInitialized: true }))}
      >
        <StoreLogo width={240} height={240} />
        <GuestMessage
          icon="hand-point-up"
          text="Toque na tela para iniciar<br/><small>ou</small><br/>passe um produto no leitor"
        />
      </button>
    </GuestScreen>
  )
}
