import { setTimeout as sleep } from 'node:timers/promises'
import type { DevTools } from './devTools'

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'
export type Rectangle = { left: number; top: number; width: number; height: number }
export type WindowBounds = Rectangle & { windowState: WindowState }

export type WindowPlacement = {
  getBounds: () => Promise<WindowBounds>
  setPlace: (place: Rectangle) => Promise<void>
  setFullScreen: (active: boolean) => Promise<void>
  getWorkAreas: () => Promise<Rectangle[]>
}

type ScreenInfo = { availLeft: number; availTop: number; availWidth: number; availHeight: number }

/** Where a window stands, and how it gets elsewhere. */
export function placeWindow(devTools: DevTools, sendToPage: DevTools['send'], windowId: number): WindowPlacement {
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
    getBounds,
    setPlace: place =>
      move(async () => {
        // Only a normal window can be moved.
        await become('normal')
        await devTools.send('Browser.setWindowBounds', { windowId, bounds: place })
      }),
    setFullScreen: active =>
      move(async () => {
        const { windowState } = await getBounds()
        if ((windowState === 'fullscreen') === active) return
        await become('normal')
        if (active) await become('fullscreen')
      }),
    getWorkAreas: async () => {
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
    },
  }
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
