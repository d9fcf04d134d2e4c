/*
 * Lays out the home scene: the logos, the header with greeting and clock, then the menu and the
 * synchronization panel in columns. It holds no state and passes none on; the children read the
 * store and the theme themselves.
 */
import { Particles } from '@/core/kit/Particles'
import { Scene } from '@/core/scene/Scene'
import { BrandLogo, BrandMark } from './BrandLogo'
import { HomeHeader } from './HomeHeader'
import { HomeMenu } from './HomeMenu'
import { HomeSyncPanel } from './HomeSyncPanel'
import './login.css'

/** The operator's menu between sales. */
export function HomeScene() {
  return (
    <Scene className="EntryScene" showCloseButton showUpdateButton>
      <Particles light className="HomeScene">
        <div className="logos">
          <BrandLogo />
          <BrandMark />
        </div>
        <HomeHeader />
        <div className="columns">
          <HomeMenu />
          <HomeSyncPanel />
        </div>
      </Particles>
    </Scene>
  )
}
