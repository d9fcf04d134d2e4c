import { useEffect } from 'react'
import { takeKeys } from '@/core/keyboard/keyRoad'
import { useAppState } from '@/core/store'
import { openDevTools } from '@/helper/Function/appWindow'
import { isTechnicalUser } from '@/helper/Function/findUsers'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { isDesktopShell } from '@/helper/Function/platform'

/** Ctrl+I opens the developer tools, for administrators and support staff who have logged in since this start. */
export function DeveloperToolsKey() {
  const loggedInSinceStart = useAppState(state => state.SceneLogin.loggedInSinceStart)
  useEffect(() => {
    if (!loggedInSinceStart) return
    // The browser's own tools answer to Ctrl+Shift+I, which never reaches it; what is typed as a tab character is this key too.
    const openByCharacter = (event: KeyboardEvent) => {
      if (event.charCode === 9) openForTechnicalUser()
    }
    window.addEventListener('keypress', openByCharacter)
    const stopTakingKeys = takeKeys('tools', event => {
      if (!event.ctrlKey || event.altKey || event.key.toLowerCase() !== 'i') return false
      openForTechnicalUser()
      return true
    })
    return () => {
      window.removeEventListener('keypress', openByCharacter)
      stopTakingKeys()
    }
  }, [loggedInSinceStart])
  return null
}

function openForTechnicalUser() {
  const user = getLoggedUser()
  if (isDesktopShell() && user && isTechnicalUser(user)) openDevTools()
}
