import { useEffect } from 'react'
import { Modal } from '@/core/kit/Modal'
import { OptionList } from '@/core/kit/OptionList'
import { useAppDispatch, useAppState, useAppStore } from '@/core/store'
import { watchIdleTime } from '@/sale/screen/screenSaver/watchIdleTime'
import { closeStaffWork, isStaffAtWork } from '@/sale/screen/selfCheckout/closeStaffWork'
import { SALEMODEL_CATALOG, SALEMODEL_SELFCHECKOUT, SALEMODEL_SELFSERVICESCALE } from '@/type/sale'
import { closeAdminMenu, listAdminMenuOptions } from './adminMenuOptions'

const STAFF_MS = 60_000
/** Guests stand there alone. The price checker closes all that was left open by itself. */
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
  return isShown ? <OpenAdminMenu /> : null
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
