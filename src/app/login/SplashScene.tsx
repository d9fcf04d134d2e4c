/*
 * Shows the logo and starts bootSequence, which navigates to the next scene by itself.
 */
import { useLayoutEffect } from 'react'
import { Particles } from '@/core/kit/Particles'
import { Scene } from '@/core/scene/Scene'
import { useAppDispatch } from '@/core/store'
import { BrandLogo } from './BrandLogo'
import { bootSequence } from './bootSequence'
import './login.css'

/** The logo, while the terminal starts. */
export function SplashScene() {
  const dispatch = useAppDispatch()
  // A layout effect starts the boot before the first paint; running it twice is harmless, as
  // bootSequence ignores later calls.
  useLayoutEffect(() => {
    void dispatch(bootSequence())
  }, [dispatch])
  return (
    <Scene overflow={false}>
      <Particles className="SplashScene">
        <BrandLogo allowStoreLogo={false} square />
      </Particles>
    </Scene>
  )
}
