import { useEffect, useState } from 'react'
import { useAppState } from '@/core/store'
import { getAppVersion } from '@/helper/Function/platform'

/** Which checkout this is and which program it runs: what support asks first. */
export function TerminalIdentity() {
  const terminalNumber = useAppState(state => state.HelperSettings.general.terminalNumber)
  const [version, setVersion] = useState('')
  useEffect(() => {
    void getAppVersion().then(setVersion)
  }, [])
  const gap = '\u00a0\u00a0'
  return <span className="TerminalIdentity">{`Terminal: ${terminalNumber ?? ''}${gap}•${gap}Versão: ${version}`}</span>
}
