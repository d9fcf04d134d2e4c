import { useEffect, useState } from 'react'
import { appHistory } from '@/core/history'
import { getScene, loadScene, loadScenes } from './routes'

/** Shows the scene of the current route, after the one that stands there already; an unknown route shows none. */
export function SceneArea({ firstRoute }: { firstRoute: string }) {
  const [Scene, setScene] = useState(() => getScene(firstRoute))
  useEffect(() => {
    const follow = () => {
      const route = appHistory.location
      const show = () => {
        if (appHistory.location === route) setScene(() => getScene(route))
      }
      const fail = (error: unknown) =>
        setScene(() => {
          throw error
        })
      // Whoever types on behind the key that opens a scene finds it drawn. The last one stays while the next is loaded.
      if (getScene(route)) show()
      else loadScene(route).then(show, fail)
      if (route !== '/Splash') requestIdleCallback(() => void loadScenes())
    }
    follow()
    return appHistory.listen(follow)
  }, [])
  return Scene ? <Scene /> : null
}
