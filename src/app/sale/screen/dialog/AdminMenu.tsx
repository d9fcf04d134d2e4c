/*
 * Mounts the administrative menu while showingAdminMenu is set in the sale's state; cancelling
 * dispatches the action that closes it.
 */
import { Modal } from '@/core/kit/Modal'
import { OptionList } from '@/core/kit/OptionList'
import { useAppState, useAppStore } from '@/core/store'
import { closeAdminMenu, listAdminMenuOptions } from './adminMenuOptions'

/** What a terminal does beside ringing up a sale. */
export function AdminMenu() {
  const isShown = useAppState(state => state.SceneSale.showingAdminMenu)
  return isShown ? <OpenAdminMenu /> : null
}

function OpenAdminMenu() {
  // The options are built from the state at the moment of rendering; getState() itself subscribes
  // to nothing.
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
