import { useLayoutEffect } from 'react'
import { setNavigator } from '@/core/history'
import { Particles } from '@/core/kit/Particles'
import { Scene } from '@/core/scene/Scene'
import { useAppDispatch } from '@/core/store'
import { BrandLogo } from './BrandLogo'
import { bootSequence } from './bootSequence'
import './login.css'

/** The logo, while the terminal starts. `onSettled` is told when its steps are over. */
export function SplashScene({ onSettled }: { onSettled: () => void }) {
  const dispatch = useAppDispatch()
  // The steps begin before the logo is painted.
  useLayoutEffect(() => {
    setNavigator()
    void dispatch(bootSequence(onSettled))
  }, [dispatch, onSettled])
  return (
    <Scene overflow={false}>
      <Particles className="SplashScene">
        <BrandLogo allowStoreLogo={false} square />
      </Particles>
    </Scene>
  )
}
