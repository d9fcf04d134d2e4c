import { useEffect } from 'react'
import { Modal } from '@/core/kit/Modal'
import { OptionList } from '@/core/kit/OptionList'
import { cancelAskPermission } from '@/core/permission/askPermission'
import { type AppState, useAppDispatch, useAppState, useAppStore } from '@/core/store'
import { watchIdleTime } from '@/sale/screen/screenSaver/watchIdleTime'
import { closeStaffWork, isStaffAtWork } from '@/sale/screen/selfCheckout/closeStaffWork'
import {
  SALEMODEL_CATALOG,
  SALEMODEL_PRICECHECKER,
  SALEMODEL_SELFCHECKOUT,
  SALEMODEL_SELFSERVICESCALE,
} from '@/type/sale'
import { closeAdminMenu, listAdminMenuOptions } from './adminMenuOptions'

const STAFF_MS = 60_000
/** Guests stand there alone. The price checker begins anew by itself, and sooner. */
const GUEST_STATIONS: readonly string[] = [SALEMODEL_SELFCHECKOUT, SALEMODEL_CATALOG, SALEMODEL_SELFSERVICESCALE]

/** What a terminal does beside ringing up a sale. */
export function AdminMenu() {
  const dispatch = useAppDispatch()
  const isShown = useAppState(state => state.SceneSale.showingAdminMenu)
  const isOpenToGuests = useAppState(
    state => GUEST_STATIONS.includes(state.HelperSettings.general.saleModel) && isStaffAtWork(state),
  )
  useEffect(() => {
    if (isOpenToGuests) return watchIdleTime(STAFF_MS, () => dispatch(closeStaffWork()))
  }, [dispatch, isOpenToGuests])
  // Measured from the question's opening: the codes that the next guests scan would keep it there.
  const isAsking = useAppState(isStaffAsked)
  useEffect(() => {
    if (!isAsking) return
    const timer = window.setTimeout(() => dispatch(cancelAskPermission()), STAFF_MS)
    return () => window.clearTimeout(timer)
  }, [dispatch, isAsking])
  return isShown ? <OpenAdminMenu /> : null
}

/** Anybody may touch the way to this menu, and go. At a purchase the guest waits for the attendant whom he called. */
function isStaffAsked({ HelperSettings, HelperAskPermission, SceneSale }: AppState): boolean {
  const { saleModel } = HelperSettings.general
  if (saleModel === SALEMODEL_SELFCHECKOUT && SceneSale.saleInitialized) return false
  return HelperAskPermission.visible && (saleModel === SALEMODEL_PRICECHECKER || GUEST_STATIONS.includes(saleModel))
}

function OpenAdminMenu() {
  const { dispatch, getState } = useAppStore()
  return (
    <Modal show size="sm" title="Menu administrativo">
      <OptionList
        dark
        onCancel={() => dispatch(closeAdminMenu())}
        options={listAdminMenuOptions(getState(), dispatch)}
      />
    </Modal>
  )
}
