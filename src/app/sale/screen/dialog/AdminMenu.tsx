import { useEffect } from 'react'
import { Modal } from '@/core/kit/Modal'
import { OptionList } from '@/core/kit/OptionList'
import { useAppState, useAppStore } from '@/core/store'
import { watchIdleTime } from '@/sale/screen/screenSaver/watchIdleTime'
import { SALEMODEL_CATALOG, SALEMODEL_SELFSERVICESCALE } from '@/type/sale'
import { closeAdminMenu, listAdminMenuOptions } from './adminMenuOptions'

const IDLE_MS = 60_000
/** Guests stand there alone. The self-checkout and the price checker close all that was left open, this menu too. */
const GUEST_STATIONS: readonly string[] = [SALEMODEL_CATALOG, SALEMODEL_SELFSERVICESCALE]

/** What a terminal does beside ringing up a sale. */
export function AdminMenu() {
  const isShown = useAppState(state => state.SceneSale.showingAdminMenu)
  return isShown ? <OpenAdminMenu /> : null
}

function OpenAdminMenu() {
  const { dispatch, getState } = useAppStore()
  const isAtGuests = useAppState(state => GUEST_STATIONS.includes(state.HelperSettings.general.saleModel))
  useEffect(() => {
    if (isAtGuests) return watchIdleTime(IDLE_MS, () => dispatch(closeAdminMenu()))
  }, [dispatch, isAtGuests])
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
