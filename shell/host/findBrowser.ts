import { accessSync, constants } from 'node:fs'
import path from 'node:path'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']
/** Edge comes last: every Windows has it, so any other was installed on purpose. */
const WINDOWS_PROGRAMS = [
  'Chromium/Application/chrome.exe',
  'Google/Chrome/Application/chrome.exe',
  'Microsoft/Edge/Application/msedge.exe',
]
const WINDOWS_FOLDERS = ['PROGRAMFILES', 'PROGRAMFILES(X86)', 'LOCALAPPDATA']

/** The browser that draws the window: the one that was set, else the first on the search path or in a usual place. */
export function findBrowser(chosen: string | undefined): string | null {
  return (chosen ? [chosen].find(isExecutable) : listBrowsers()[0]) ?? null
}

/** The browsers of this machine, the preferred one first. */
export function listBrowsers(platform = process.platform, variables = process.env): string[] {
  const ending = platform === 'win32' ? '.exe' : ''
  const onSearchPath = (variables.PATH ?? '')
    .split(path.delimiter)
    .flatMap(folder => NAMES.map(name => path.join(folder, `${name}${ending}`)))
  return [...onSearchPath, ...getUsualPlaces(platform, variables)].filter(isExecutable)
}

function getUsualPlaces(platform: NodeJS.Platform, variables: NodeJS.ProcessEnv): string[] {
  switch (platform) {
    case 'win32': {
      const folders = WINDOWS_FOLDERS.flatMap(name => variables[name] || [])
      return WINDOWS_PROGRAMS.flatMap(program => folders.map(folder => path.join(folder, program)))
    }
    case 'darwin':
      return [
        '/Applications/Chromium.app/Contents/MacOS/Chromium',
        '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
      ]
    default:
      return ['/usr/lib/chromium/chromium', '/snap/bin/chromium', '/opt/google/chrome/chrome']
  }
}

function isExecutable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}
