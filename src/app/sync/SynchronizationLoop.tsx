/*
 * Runs three independent background jobs from one component that draws nothing. One publishes
 * tools on the global object, one starts and stops the regular synchronization as the settings
 * change, and one sends audit records through a scheduler when a trigger asks for it. Each job
 * lives in an effect, and the last two return a cleanup, so a changed setting ends the old run
 * before a new one begins.
 */
import { useEffect } from 'react'
import { useAppDispatch, useAppState, useAppStore } from '@/core/store'
import { isCriticalWriteInProgress } from '@/helper/Database/criticalWrite'
import { isDatabaseOpen } from '@/helper/Database/openDatabase'
import { registerSyncTrigger } from '@/helper/Function/audit/syncTrigger'
import { isLoggedIn } from '@/helper/Function/loggedUser'
import { server } from '@/sync/client/PortalClient'
import { synchronizeSuspiciousAction } from '@/sync/upload/synchronizeSuspiciousAction'
import { createSendScheduler } from './createSendScheduler'
import { startAutomaticSynchronization } from './startAutomaticSynchronization'
import { synchronizeAll } from './synchronizeAll'

/** Synchronizes by itself at the interval of the settings, and sends audit records within seconds. */
export function SynchronizationLoop() {
  usePublishedTools()
  useAutomaticSynchronization()
  useAuditSender()
  return null
}

/** Support reaches them from the diagnostic console. */
function usePublishedTools() {
  const dispatch = useAppDispatch()
  useEffect(() => {
    const synchronize = (full?: boolean, parallel?: boolean) => dispatch(synchronizeAll(full, parallel))
    // Both arguments are optional, so the console can call `synchronizeAll()` bare. The wrapper
    // dispatches the thunk, which would do nothing if merely called.
    Object.assign(globalThis, { server, synchronizeAll: synchronize })
  }, [dispatch])
}

function useAutomaticSynchronization() {
  const store = useAppStore()
  const isInitialized = useAppState(state => state.HelperSettings.system.initialized)
  const isActive = useAppState(state => state.HelperSettings.synchronization.active)
  const interval = Number(useAppState(state => state.HelperSettings.synchronization.interval))
  const blockSyncWhenOperating = useAppState(state => state.HelperSettings.synchronization.blockSyncWhenOperating)

  // biome-ignore lint/correctness/useExhaustiveDependencies: a changed rule about sales also starts a run at once
  useEffect(() => {
    // Written as a negation because of NaN: an interval of "abc" becomes NaN, for which `interval
    // <= 0` would be false and let it through.
    if (!isInitialized || !isActive || !(interval > 0)) return undefined
    // Gets `getState` rather than values, so that a later run can read the state of its own
    // moment. The function returned stops it as the effect's cleanup.
    return startAutomaticSynchronization(store.dispatch, store.getState, interval)
  }, [store, isInitialized, isActive, interval, blockSyncWhenOperating])
}

function useAuditSender() {
  const dispatch = useAppDispatch()
  const isActive = useAppState(state => state.HelperSettings.synchronization.active)

  useEffect(() => {
    const scheduler = createSendScheduler({
      // With a critical write under way or the database closed, nothing is dispatched; "busy"
      // tells the scheduler so.
      send: async () =>
        isCriticalWriteInProgress() || !isDatabaseOpen() ? 'busy' : dispatch(synchronizeSuspiciousAction()),
      // `isActive` is the value of this effect, which starts anew when it changes; the login is
      // looked up at each call.
      canSend: () => isActive && isLoggedIn(),
      delayMs: 3_000,
      busyRetryMs: 5_000,
      errorRetryMs: 10_000,
      errorRetryMaxMs: 60_000,
    })
    const unregister = registerSyncTrigger(() => scheduler.schedule())
    return () => {
      unregister()
      scheduler.dispose()
    }
  }, [dispatch, isActive])
}
