import type { AppState } from '@/core/store'
import { buildTheme } from '@/core/theme/buildTheme'
import { chooseLogo } from '@/core/theme/chooseLogo'
import { getThemeChoice } from '@/core/theme/getThemeChoice'
import { writeTheme } from '@/core/theme/writeTheme'
import './login.css'

/** The logo as `SplashScene` has it. What draws scenes is still on its way, and takes it over. */
export function drawLogo(state: AppState): void {
  const theme = buildTheme(...getThemeChoice(state))
  writeTheme(theme)
  const logo = document.createElement('img')
  logo.className = 'product-logo'
  logo.src = chooseLogo({ allowStoreLogo: false, square: true, isLight: theme.$isLight }).src
  const ground = document.createElement('div')
  ground.className = 'particles SplashScene'
  ground.append(logo)
  const scene = document.createElement('main')
  scene.className = 'Scene cut'
  scene.append(ground)
  document.getElementById('root')?.replaceChildren(scene)
}
