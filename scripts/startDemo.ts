import { parseArgs } from 'node:util'
import { buildTerminal } from './buildTerminal'
import { openDemoStore } from './demoStore'
import { requireBrowser } from './requireBrowser'
import { runShell } from './runShell'

const { values: options } = parseArgs({
  options: {
    /** The address of a real Portal, in place of the demo store. */
    portal: { type: 'string' },
    /** Shows no window. */
    headless: { type: 'boolean', default: false },
  },
})

requireBrowser()
console.log('Preparando o PDV…')
const build = await buildTerminal()
const store = options.portal ? null : await openDemoStore()
const place = store?.shellOptions ?? [`--portal=${options.portal}`]
runShell(build, place, options.headless, async () => store?.close())
