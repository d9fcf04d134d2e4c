import { type ComponentType, Suspense, startTransition, use, useEffect, useState } from 'react'
import { appHistory, drawnScene } from '@/core/history'
import { SplashScene } from '@/login/SplashScene'
import type { Equipment } from './equipTerminal'
import { ROUTES } from './routes'

interface SceneAreaProps {
  equipment: Promise<Equipment>
  onSettled: () => void
}

/** Shows the scene of the current route; an unknown route shows none. */
export function SceneArea({ equipment, onSettled }: SceneAreaProps) {
  const [route, setRoute] = useState(appHistory.location)
  useEffect(() => {
    drawnScene.route ??= '' // The logo takes no keys.
  }, [])
  // While the next scene is loaded the last one stays: the window is never empty between two scenes.
  useEffect(() => appHistory.listen(next => startTransition(() => setRoute(next))), [])

  const Scene = ROUTES[route]
  return (
    <Suspense fallback={null}>
      {route === '/Splash' && <SplashScene onSettled={onSettled} />}
      {Scene && <EquippedScene key={route} {...{ route, Scene, equipment }} />}
    </Suspense>
  )
}

interface EquippedSceneProps {
  route: string
  Scene: ComponentType
  equipment: Promise<Equipment>
}

function EquippedScene({ route, Scene, equipment }: EquippedSceneProps) {
  use(equipment)
  // Runs after the effects of the scene itself: it takes keys by now.
  useEffect(() => {
    drawnScene.route = route
  }, [route])
  return <Scene />
}
