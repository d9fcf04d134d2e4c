import { setTimeout as sleep } from 'node:timers/promises'
import type { DevTools } from './devTools'
import { fitWindow } from './fitWindow'

type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'
export type Rectangle = { left: number; top: number; width: number; height: number }
type WindowBounds = Rectangle & { windowState: WindowState }

export type WindowPlacement = {
  /** Else the window stands as it was closed, but whole on a screen that is there now. */
  setFullScreen: (active: boolean) => Promise<void>
  /** Out of the minimized state, full screen or not as it was. */
  restore: () => Promise<void>
}

type ScreenInfo = { availLeft: number; availTop: number; availWidth: number; availHeight: number }

/** Where a window stands, and how it gets elsewhere. */
export function placeWindow(devTools: DevTools, sendToPage: DevTools['send'], windowId: number): WindowPlacement {
  let isFullScreen = false
  const getBounds = async () => {
    const { bounds } = await devTools.send<{ bounds: WindowBounds }>('Browser.getWindowBounds', { windowId })
    return bounds
  }
  /** One change at a time, in the order of the calls. */
  let moving: Promise<void> = Promise.resolve()
  const move = (change: () => Promise<void>): Promise<void> => {
    const moved = moving.then(change)
    moving = moved.catch(() => {})
    return moved
  }
  const become = async (windowState: WindowState) => {
    // The window manager answers late, and leaving full screen may end in maximized.
    for (let attempt = 0; attempt < 20 && (await getBounds()).windowState !== windowState; attempt += 1) {
      await devTools.send('Browser.setWindowBounds', { windowId, bounds: { windowState } })
      await sleep(50)
    }
  }

  return {
    setFullScreen: active =>
      move(async () => {
        isFullScreen = active
        if ((await getBounds()).windowState === (active ? 'fullscreen' : 'maximized')) return
        await become('normal')
        if (active) return become('fullscreen')
        const bounds = fitWindow(await getBounds(), await getWorkAreas(sendToPage))
        await devTools.send('Browser.setWindowBounds', { windowId, bounds })
      }),
    restore: () =>
      move(async () => {
        if ((await getBounds()).windowState !== 'minimized') return
        await become('normal')
        if (isFullScreen) await become('fullscreen')
      }),
  }
}

async function getWorkAreas(sendToPage: DevTools['send']): Promise<Rectangle[]> {
  const screens = await sendToPage<{ screenInfos: ScreenInfo[] }>('Emulation.getScreenInfos').then(
    ({ screenInfos }) => screenInfos,
    () => readPageScreen(sendToPage),
  )
  return screens.map(({ availLeft, availTop, availWidth, availHeight }) => ({
    left: availLeft,
    top: availTop,
    width: availWidth,
    height: availHeight,
  }))
}

/** Browsers before 141 list no screens: then the one that the window opened on has to do. */
async function readPageScreen(sendToPage: DevTools['send']): Promise<ScreenInfo[]> {
  const sides = ['availLeft', 'availTop', 'availWidth', 'availHeight'].map(side => `${side}: screen.${side}`)
  const { result } = await sendToPage<{ result: { value: ScreenInfo } }>('Runtime.evaluate', {
    expression: `({ ${sides.join()} })`,
    returnByValue: true,
  })
  return [result.value]
}
