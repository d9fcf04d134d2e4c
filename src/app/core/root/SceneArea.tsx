import { Suspense, useEffect, useSyncExternalStore } from 'react'
import { appHistory } from '../history'
import { ROUTES } from './routes'

/** Shows the scene of the current route; an unknown route shows none. */
export function SceneArea() {
  const route = useSyncExternalStore(appHistory.listen, () => appHistory.location)
  useEffect(() => {
    if (route === '/') appHistory.replace('/Splash')
  }, [route])
  const Shown = ROUTES[route]
  // A scene is on the local disk: what could be drawn meanwhile would only flicker.
  return <Suspense fallback={null}>{Shown && <Shown key={route} />}</Suspense>
}
