import { type ReactNode, useState } from 'react'
import { Provider } from 'react-redux'
import { type AppStore, useAppStore } from '@/core/store'

/** A window that nobody sees draws no frames, yet must not fall behind for good. */
const HIDDEN_WINDOW_MS = 100

/**
 * A scanner types several keys between two pictures, and a product enters in several steps. What is inside here is
 * drawn once a frame, with the newest state, instead of once a step.
 */
export function DrawPerFrame({ children }: { children: ReactNode }) {
  const store = useAppStore()
  const [perFrame] = useState(() => notifyPerFrame(store))
  return <Provider store={perFrame}>{children}</Provider>
}

function notifyPerFrame(store: AppStore): AppStore {
  return {
    ...store,
    subscribe(listener) {
      const pending = { frame: 0, timer: 0 }
      const forget = () => {
        cancelAnimationFrame(pending.frame)
        window.clearTimeout(pending.timer)
        pending.frame = 0
      }
      const notify = () => {
        forget()
        listener()
      }
      const unsubscribe = store.subscribe(() => {
        if (pending.frame) return
        pending.frame = requestAnimationFrame(notify)
        pending.timer = window.setTimeout(notify, HIDDEN_WINDOW_MS)
      })
      return () => {
        forget()
        unsubscribe()
      }
    },
  }
}
