import { useSyncExternalStore } from 'react'
import { cssTransition, ToastContainer } from 'react-toastify'
import { appHistory } from '@/core/history'
import { useAppState } from '@/core/store'
import { isCounter } from '@/type/saleModels'

const APPEAR = cssTransition({ enter: 'notice-enter', exit: 'notice-exit' })

/** Where the fast messages appear: at the foot of the window, above the sale's action bar where there is one. */
export function FastMessageContainer() {
  const route = useSyncExternalStore(appHistory.listen, () => appHistory.location)
  const hasBar = useAppState(state => isCounter(state.HelperSettings.general))
  const isAboveBar = route === '/Sale' && hasBar
  return (
    <ToastContainer
      className={isAboveBar ? 'above-bar' : undefined}
      position="bottom-center"
      limit={5}
      closeButton={false}
      icon={false}
      transition={APPEAR}
      closeOnClick
      draggable
      pauseOnHover={false}
      pauseOnFocusLoss={false}
    />
  )
}
