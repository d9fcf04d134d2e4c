import { type ComponentPropsWithoutRef, useEffect, useRef } from 'react'
import { appHistory } from '@/core/history'
import { Icon } from '@/core/kit/Icon'
import { sendToShell } from '@/core/shell'
import { type AppState, useAppDispatch, useAppState } from '@/core/store'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { isDesktopShell } from '@/helper/Function/platform'
import { getCurrentRoute } from '@/helper/Function/screen'
import { checkUpdates } from './checkUpdates'

interface SceneProps extends ComponentPropsWithoutRef<'main'> {
  /** The whole width, or only that of a large screen. */
  fluid?: boolean
  /** Scrolls what is taller than the window, or cuts it. */
  overflow?: boolean
  showUpdateButton?: boolean
  /** Only where the application fills a desktop's screen, which leaves no other way to close it. */
  showCloseButton?: boolean
}

/** The frame of every scene: it keeps the operator out of scenes that the terminal is not ready for. */
export function Scene({
  fluid = true,
  overflow = true,
  showUpdateButton = false,
  showCloseButton = false,
  className = '',
  children,
  ...rest
}: SceneProps) {
  const system = useAppState(state => state.HelperSettings.system)
  const hasPassed = useRef(false)
  const redirection = hasPassed.current ? null : findRedirection(getCurrentRoute(), system)
  if (!redirection && getCurrentRoute() !== 'Splash') hasPassed.current = true

  if (redirection) return <Redirection to={redirection} />
  return (
    <main
      {...rest}
      className={`Scene ${fluid ? '' : 'fixed'} ${overflow ? '' : 'cut'} ${className}`.replace(/\s+/g, ' ').trim()}
    >
      {(showUpdateButton || showCloseButton) && (
        <CornerButtons showUpdateButton={showUpdateButton} showCloseButton={showCloseButton} />
      )}
      {children}
    </main>
  )
}

/** Where a terminal that is not ready for the route has to go first. */
export function findRedirection(route: string, system: AppState['HelperSettings']['system']): string | null {
  if (route === 'Splash') return null
  if (!system.loaded) return '/Splash'
  if (route === 'InitialSetting' || route === 'Login') return null
  if (!system.initialized) return '/InitialSetting'
  return getLoggedUser() ? null : '/Login'
}

function Redirection({ to }: { to: string }) {
  useEffect(() => {
    if (to === '/Login') {
      writeNativeLog(`event=scene_redirect_login|scene=${getCurrentRoute()}|reason=logged_user_missing`)
    }
    appHistory.replace(to)
  }, [to])
  return null
}

function CornerButtons({
  showUpdateButton,
  showCloseButton,
}: Pick<SceneProps, 'showUpdateButton' | 'showCloseButton'>) {
  const dispatch = useAppDispatch()
  const isFullScreen = useAppState(state => state.HelperSettings.general.fullScreen !== false)
  const appName = useAppState(state => state.HelperSettings.reseller?.appName) || 'Quenvar PDV'
  const isChecking = useAppState(state => state.HelperUpdaterWindows.updateButtonDisabled)
  return (
    <div className="corner">
      {showUpdateButton && (
        <button
          type="button"
          title="Verificar atualizações"
          disabled={isChecking}
          onClick={() => dispatch(checkUpdates(true))}
        >
          <Icon name="cloud-arrow-up" />
        </button>
      )}
      {showCloseButton && isFullScreen && isDesktopShell() && (
        <button type="button" title={`Fechar o ${appName}`} onClick={() => sendToShell('close_window')}>
          <Icon name="times" />
        </button>
      )}
    </div>
  )
}
