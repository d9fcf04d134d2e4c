import { accessSync, constants } from 'node:fs'
import path from 'node:path'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

const USUAL_PLACES: Partial<Record<NodeJS.Platform, string[]>> = {
  win32: ['PROGRAMFILES', 'PROGRAMFILES(X86)', 'LOCALAPPDATA'].flatMap(name => {
    const folder = process.env[name]
    return folder
      ? [
          path.join(folder, 'Chromium/Application/chrome.exe'),
          path.join(folder, 'Google/Chrome/Application/chrome.exe'),
        ]
      : []
  }),
  darwin: [
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ],
  linux: ['/usr/lib/chromium/chromium', '/snap/bin/chromium', '/opt/google/chrome/chrome'],
}

/** The browser that draws the window: the one that was set, else the first on the search path or in a usual place. */
export function findBrowser(chosen: string | undefined): string | null {
  const onSearchPath = (process.env.PATH ?? '').split(path.delimiter).flatMap(folder => {
    const ending = process.platform === 'win32' ? '.exe' : ''
    return NAMES.map(name => path.join(folder, `${name}${ending}`))
  })
  const places = chosen ? [chosen] : [...onSearchPath, ...(USUAL_PLACES[process.platform] ?? [])]
  return places.find(isExecutable) ?? null
}

function isExecutable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}
