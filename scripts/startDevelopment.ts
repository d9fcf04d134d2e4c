import path from 'node:path'
import { fileURLToPath } from 'node:url'
import { createServer } from 'vite'
import { buildTerminal } from './buildTerminal'
import { introduceDemoStore, openDemoStore } from './demoStore'
import { requireBrowser } from './requireBrowser'
import { runShell } from './runShell'

const project = fileURLToPath(new URL('..', import.meta.url))
const HOST = '127.0.0.1'

requireBrowser()
const build = await buildTerminal()
const store = await openDemoStore('market')
introduceDemoStore(store)
// The page has the terminal's own address; only the news of a saved file come straight from here.
const pages = await createServer({
  configFile: path.join(project, 'vite.config.ts'),
  server: { host: HOST, hmr: { host: HOST, protocol: 'ws' } },
})
await pages.listen()
const address = pages.resolvedUrls?.local[0] ?? ''

runShell(build, [`--page=${address}`, ...store.shellOptions], false, () => Promise.all([store.close(), pages.close()]))
