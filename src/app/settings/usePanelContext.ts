/*
 * Builds the one object that the panels of the settings are described from. The working copy comes
 * from the store, the terminal's state from a subscription, and version, address and printer names
 * from promises, each with a stand-by value until its answer arrives. All of it meets in a
 * memoized context, so `useDescribedSettings` describes the panels again only when one of these
 * inputs changes. The finished context also decides whether the serial ports are loaded.
 */
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { shallowEqual } from 'react-redux'
import { requestShell } from '@/core/shell'
import { useAppDispatch, useAppState } from '@/core/store'
import {
  getPriceCheckerTerminalState,
  subscribePriceCheckerTerminalState,
} from '@/device/server/priceChecker/PriceCheckerTerminalState'
import { getLocalIpAddress } from '@/helper/Function/appWindow'
import { isRecord } from '@/helper/Function/json'
import { getAppVersion, isAndroid, isDesktopShell } from '@/helper/Function/platform'
import type { PanelContext } from '@/settings/field/PanelContext'
import { isScalePossible } from '@/settings/panel/BalanceSettingsPanel'
import { loadSerialPortOptions } from '@/settings/panel/testBalance'
import { withAllSections } from './workingCopy'

const NO_PRINTERS: readonly string[] = []

/** Gathers all that the panels look at, and asks the machine for what the working copy makes worth asking. */
export function usePanelContext(): PanelContext {
  const dispatch = useAppDispatch()
  // Not the whole slice: a letter typed in the advanced mode redraws no panel.
  const scene = useAppState(({ SceneSettings }) => {
    // The selector builds a new object at each call, so `shallowEqual` has to compare its fields;
    // by identity, any change in the store would draw the panels again.
    const { advancedText, ...others } = SceneSettings
    return others
  }, shallowEqual)
  const priceChecker = useSyncExternalStore(subscribePriceCheckerTerminalState, getPriceCheckerTerminalState)
  const version = useAnswer(getAppVersion, '')
  const ipAddress = useAnswer(getLocalIpAddress, null)
  const usesSystemPrinter = isDesktopShell() && scene.values.printer?.connection === 'system'
  // `useAnswer` asks again when the function's identity changes. A function written inline here
  // would be new in each drawing, and its answer, a new array, would cause the next one.
  const systemPrinters = useAnswer(usesSystemPrinter ? listSystemPrinters : null, NO_PRINTERS)

  const context = useMemo(
    () => ({
      settings: withAllSections(scene.values),
      sections: Object.entries(scene.values).flatMap(([name, section]) => (isRecord(section) ? [name] : [])),
      isDesktop: isDesktopShell(),
      isAndroid: isAndroid(),
      scene,
      systemPrinters,
      ipAddress,
      priceChecker,
      version,
    }),
    [scene, systemPrinters, ipAddress, priceChecker, version],
  )

  const canWeigh = isScalePossible(context)
  const { balance, securityBalance } = context.settings
  // Depends on the flags and not on the context, so other edits do not load the ports again.
  // `withAllSections` gives both sections at least an empty record, which keeps reading `active`
  // from failing.
  useEffect(() => {
    if (canWeigh && (balance.active || securityBalance.active)) void dispatch(loadSerialPortOptions())
  }, [dispatch, canWeigh, balance.active, securityBalance.active])
  return context
}

async function listSystemPrinters(): Promise<readonly string[]> {
  return (await requestShell('list_system_printers')).map(printer => printer.name)
}

/** Asks whenever `ask` changes; an answer that comes after the next change is dropped. */
function useAnswer<Answer>(ask: (() => Promise<Answer>) | null, initial: Answer): Answer {
  // `initial` counts only for the first drawing. A null `ask` or a failed one leaves the answer as
  // it is.
  const [answer, setAnswer] = useState(initial)
  useEffect(() => {
    let isWanted = true
    ask?.().then(
      value => isWanted && setAnswer(value),
      error => console.error('Os ajustes não obtiveram uma informação do computador:', error),
    )
    return () => {
      isWanted = false
    }
  }, [ask])
  return answer
}
