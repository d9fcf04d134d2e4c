import { type ComponentType, Suspense, startTransition, useEffect, useState } from 'react'
import { appHistory, drawnScene } from '@/core/history'
import { SplashScene } from '@/login/SplashScene'
import { ROUTES } from './routes'

/** Shows the scene of the current route, after the one that stands there already; an unknown route shows none. */
export function SceneArea({ firstRoute }: { firstRoute: string }) {
  const [route, setRoute] = useState(firstRoute)
  useEffect(() => {
    // While the next scene is loaded the last one stays: the window is never empty between two scenes.
    const follow = () => startTransition(() => setRoute(appHistory.location))
    follow()
    return appHistory.listen(follow)
  }, [])

  const Scene = ROUTES[route]
  return (
    <Suspense fallback={null}>
      {route === '/Splash' && <SplashScene />}
      {Scene && <DrawnScene key={route} {...{ route, Scene }} />}
    </Suspense>
  )
}

function DrawnScene({ route, Scene }: { route: string; Scene: ComponentType }) {
  // Runs after the effects of the scene itself: it takes keys by now.
  useEffect(() => {
    drawnScene.route = route
  }, [route])
  return <Scene />
}
