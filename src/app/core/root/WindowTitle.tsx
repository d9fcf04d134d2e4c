import { useEffect } from 'react'
import { useAppState } from '@/core/store'
import { getAppVersion } from '@/helper/Function/platform'

/** Keeps the window's title: the name under which the terminal is sold, and its version once known. */
export function WindowTitle() {
  const appName = useAppState(state => state.HelperSettings.reseller?.appName)
  useEffect(() => {
    void writeWindowTitle(appName)
  }, [appName])
  return null
}

export async function writeWindowTitle(appName?: string | null) {
  // As the title gives it back: without blanks at its ends, and with one between two words.
  const name = appName?.trim().replace(/\s+/g, ' ') || 'Quenvar PDV'
  document.title = name
  const version = await getAppVersion()
  // The name may have changed while the version was read.
  if (document.title === name) document.title = `${name} - v${version}`
}
