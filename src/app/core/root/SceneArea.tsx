import { Suspense, startTransition, useEffect, useState } from 'react'
import { appHistory } from '@/core/history'
import { ROUTES } from './routes'

/** Shows the scene of the current route; an unknown route shows none. */
export function SceneArea() {
  const [route, setRoute] = useState(appHistory.location)
  // While the next scene is loaded the last one stays: the window is never empty between two scenes.
  useEffect(() => appHistory.listen(next => startTransition(() => setRoute(next))), [])
  useEffect(() => {
    if (route === '/') appHistory.replace('/Splash')
  }, [route])

  const Scene = ROUTES[route]
  return <Suspense fallback={null}>{Scene && <Scene key={route} />}</Suspense>
}
