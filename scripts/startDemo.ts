/*
 * Builds the terminal and opens it on a demo shop, or on a real Portal when --portal is given. The
 * store, if there is one, supplies the shell's options and stays open until the shell ends.
 */
import { parseArgs } from 'node:util'
import { buildTerminal } from './buildTerminal'
import { DEMO_SHOPS } from './demoShops'
import { introduceDemoStore, openDemoStore } from './demoStore'
import { requireBrowser } from './requireBrowser'
import { runShell } from './runShell'

const { values: options } = parseArgs({
  options: {
    /** The address of a real Portal, in place of the demo store. */
    portal: { type: 'string' },
    /** Which demo shop opens. */
    shop: { type: 'string', default: 'market' },
    /** Shows no window. */
    headless: { type: 'boolean', default: false },
  },
})

if (!Object.hasOwn(DEMO_SHOPS, options.shop)) {
  console.error(`Não há a loja ${options.shop}. As que existem: ${Object.keys(DEMO_SHOPS).join(', ')}.`)
  process.exit(1)
}

requireBrowser()
console.log('Preparando o PDV…')
const build = await buildTerminal()
/**
 * With --portal no demo store is opened, and `store` stays null in the lines below.
 */
const store = options.portal ? null : await openDemoStore(options.shop)
if (store) introduceDemoStore(store)
const place = store?.shellOptions ?? [`--portal=${options.portal}`]
// runShell awaits this callback after the shell has ended and before the process exits, so the
// store outlives the terminal that talks to it. Without a store it does nothing.
runShell(build, place, options.headless, async () => store?.close())
