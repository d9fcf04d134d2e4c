import { Suspense, startTransition, useEffect, useState } from 'react'
import { appHistory } from '@/core/history'
import { SplashScene } from '@/login/SplashScene'
import { loadScenes, ROUTES } from './routes'

/** Shows the scene of the current route, after the one that stands there already; an unknown route shows none. */
export function SceneArea({ firstRoute }: { firstRoute: string }) {
  const [route, setRoute] = useState(firstRoute)
  useEffect(() => {
    // While the next scene is loaded the last one stays: the window is never empty between two scenes.
    const follow = () => startTransition(() => setRoute(appHistory.location))
    follow()
    return appHistory.listen(follow)
  }, [])
  useEffect(() => {
    if (route === '/Home') requestIdleCallback(() => void loadScenes())
  }, [route])

  const Scene = ROUTES[route]
  return (
    <Suspense fallback={null}>
      {route === '/Splash' && <SplashScene />}
      {Scene && <Scene key={route} />}
    </Suspense>
  )
}
