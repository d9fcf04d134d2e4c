import { useSyncExternalStore } from 'react'
import { ToastContainer } from 'react-toastify'
import { appHistory } from '@/core/history'
import { useAppState } from '@/core/store'

const MODELS_WITHOUT_FOOTER = ['SALEMODEL_SELFCHECKOUT', 'SALEMODEL_PRESALECOLLECTOR']

/** Where the fast messages appear: at the foot of the window, above the sale's action bar where there is one. */
export function FastMessageContainer() {
  const route = useSyncExternalStore(appHistory.listen, () => appHistory.location)
  const saleModel = useAppState(state => state.HelperSettings.general.saleModel)
  const isAboveBar = route === '/Sale' && !MODELS_WITHOUT_FOOTER.includes(saleModel)
  return (
    <ToastContainer
      className={isAboveBar ? 'above-bar' : undefined}
      position="bottom-center"
      limit={5}
      closeButton={false}
      closeOnClick
      draggable
      icon={false}
      // They are animated by their own styles.
      transition={undefined}
      pauseOnHover={false}
      pauseOnFocusLoss={false}
    />
  )
}
