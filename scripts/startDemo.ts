import { spawn } from 'node:child_process'
import path from 'node:path'
import { parseArgs } from 'node:util'
import { startCardTerminal } from '../standins/card'
import { DEMO_REGISTRATION, type Portal, startPortal } from '../standins/portal'
import { startPrinter } from '../standins/printer'
import { buildTerminal } from './buildTerminal'
import { requireBrowser } from './requireBrowser'

const PORTAL_PORT = 4100

const { values: options } = parseArgs({
  options: {
    /** The address of a real Portal, in place of the demo store. */
    portal: { type: 'string' },
    /** Shows no window; also where there is no display. */
    headless: { type: 'boolean' },
  },
})

const browser = requireBrowser()
console.log('Preparando o PDV…')
const build = await buildTerminal()
const hasDisplay = process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)
const isHeadless = options.headless || !hasDisplay
const store = options.portal ? undefined : await openDemoStore()

const shell = spawn(
  process.execPath,
  [
    path.join(build, 'shell', 'index.js'),
    `--browser=${browser}`,
    `--portal=${options.portal ?? store?.portal.url}`,
    ...(store ? [`--data=${store.folder}`] : []),
    ...(isHeadless ? ['--headless'] : []),
  ],
  { stdio: 'inherit' },
)
if (isHeadless) console.log('Não há tela: o PDV roda sem mostrar a janela. Ctrl+C encerra.')
else console.log('O PDV está aberto. Feche a janela ou tecle Ctrl+C para encerrar.')

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => shell.kill(signal))
shell.on('exit', async code => {
  await store?.close()
  process.exit(code ?? 1)
})

/** A small shop with its back office, printer and card machine; it remembers its terminal from start to start. */
async function openDemoStore() {
  const folder = path.resolve(process.env.BUILD_FOLDER ?? 'build', 'demo')
  const printer = await startPrinter({ onJob: ({ lines }) => console.log(`\n${lines.join('\n')}\n`) })
  const card = await startCardTerminal({ delayMs: 1500 })
  const start = (port?: number) =>
    startPortal({
      port,
      file: path.join(folder, 'portal.json'),
      settings: { printer: printer.settings(), tef: card.settings() },
    })
  const portal = await start(PORTAL_PORT).catch(() => start())
  explain(portal)
  return {
    folder,
    portal,
    close: () => Promise.all([portal.close(), printer.close(), card.close()]),
  }
}

function explain(portal: Portal): void {
  console.log(`
Loja de demonstração: ${portal.url}
  Cadastro do terminal   CNPJ ${DEMO_REGISTRATION.cnpj}   token ${DEMO_REGISTRATION.token}
  Operadora              usuário ana   senha 1234
  Supervisora            usuário sup   senha 9999
  Produtos para testar   7891000000106, ou o nome na busca
`)
}
