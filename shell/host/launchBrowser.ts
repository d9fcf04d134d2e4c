import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'

/** Never name the browser's move of IndexedDB to SQLite here: switched off, it deletes a database that has moved. */
const DISABLED_FEATURES = [
  'Translate',
  'TranslateUI',
  'MediaRouter',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
  // After a key it keeps the database's answers back until the next picture: a scanned line then comes a frame later.
  'DeferRendererTasksAfterInput',
]

const SWITCHES = [
  '--remote-debugging-pipe',
  // Chrome run as administrator, and Edge in a compatibility mode, would start themselves again without the pipe.
  '--do-not-de-elevate',
  '--edge-skip-compat-layer-relaunch',
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  '--noerrdialogs',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-domain-reliability',
  '--disable-sync',
  '--no-pings',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-search-engine-choice-screen',
  '--password-store=basic',
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  '--disable-pinch',
  '--overscroll-history-navigation=0',
  '--autoplay-policy=no-user-gesture-required',
  // Fields for a date write it in the language of the page, whatever the system speaks.
  '--enable-features=LangAttributeAwareFormControlUI',
  '--app-id=quenvar-pdv',
  `--disable-features=${DISABLED_FEATURES.join(',')}`,
]

/** Read by the browser at its first start only: it must not offer to save passwords or cards, nor to translate. */
const PREFERENCES = {
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
}

/** The browser remembers where its window was closed. The first one opens so. */
const FIRST_PLACE = ['--window-position=0,0', '--window-size=1000,800']

export type LaunchOptions = {
  browser: string
  profileFolder: string
  crashFolder: string
  /** Shown until the application's page is there. */
  title: string
  switches: string[]
}

export function launchBrowser(options: LaunchOptions): ChildProcess {
  const preferences = path.join(options.profileFolder, 'Default', 'Preferences')
  const isFirst = !existsSync(preferences)
  if (isFirst) {
    mkdirSync(path.dirname(preferences), { recursive: true })
    writeFileSync(preferences, JSON.stringify(PREFERENCES))
  }
  // The browser refuses its sandbox to root, and would warn of that above our page.
  const asRoot = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []
  return spawn(
    options.browser,
    [
      `--user-data-dir=${options.profileFolder}`,
      ...SWITCHES,
      ...asRoot,
      ...(isFirst ? FIRST_PLACE : []),
      ...options.switches,
      // Only a page with content opens a window without an address bar.
      `--app=data:text/html,<title>${encodeURIComponent(options.title)}</title>`,
    ],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      env: { ...process.env, BREAKPAD_DUMP_LOCATION: options.crashFolder },
    },
  )
}
