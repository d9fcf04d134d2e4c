import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { createCardTerminal } from '../standins/card/createCardTerminal'
import { startFeed } from '../standins/feed/startFeed'
import { DEMO_REGISTRATION, startPortal } from '../standins/portal'
import { getPortalOptions } from '../standins/portal/getPortalOptions'
import { DEMO_PIX_TOKEN } from '../standins/portal/outside/pixProvider'
import { startPrinter } from '../standins/printer'
import { startScale } from '../standins/scale'

const PORTAL_PORT = 4100
const GRAMS_ON_SCALE = 350

export type DemoStore = {
  /** Leads the shell to this store. */
  shellOptions: string[]
  close: () => Promise<unknown>
}

/** A small shop with its back office, printer, scale and card machine; it remembers its terminal from start to start. */
export async function openDemoStore(): Promise<DemoStore> {
  const folder = path.resolve(process.env.BUILD_FOLDER ?? 'build', 'demo')
  mkdirSync(folder, { recursive: true })
  const printer = await startPrinter({ onJob: ({ lines }) => console.log(`\n${lines.join('\n')}\n`) })
  const kitchen = await startPrinter({ onJob: ({ lines }) => console.log(`\n${lines.join('\n')}\n`) })
  const card = createCardTerminal({ delayMs: 1500 })
  card.installPrograms(folder)
  const mercadopago = { active: true, accessToken: DEMO_PIX_TOKEN }
  // Only Linux gives the scale a pseudo serial port; elsewhere the weight is typed.
  const scale = process.platform === 'linux' ? startScale() : null
  scale?.put(GRAMS_ON_SCALE)
  const balance = scale ? { active: true, port: scale.path } : { active: false }
  const feed = await startFeed()
  const feedKey = path.join(folder, 'feed.pem')
  writeFileSync(feedKey, feed.publicKey)
  const start = (port?: number) =>
    startPortal({
      port,
      file: path.join(folder, 'portal.json'),
      settings: { printer: printer.settings(), tef: card.settings('paygo'), mercadopago, balance },
    })
  const portal = await start(PORTAL_PORT).catch(() => start())
  await portal.records('productionplace', [{ reference: 'cozinha', address: kitchen.address }])
  const diagnosticKey = path.join(folder, 'diagnostic.pem')
  writeFileSync(diagnosticKey, portal.diagnosticKey)

  console.log(`
Loja de demonstração: ${portal.url}
  Cadastro do terminal   CNPJ ${DEMO_REGISTRATION.cnpj}   token ${DEMO_REGISTRATION.token}
  Operadora              usuário ana   senha 1234
  Supervisora            usuário sup   senha 9999
  Produtos para testar   toque numa categoria, ou passe o código 7891000000106
  Balança                ${scale ? `tem ${GRAMS_ON_SCALE} g no prato` : 'digite o peso'}: QUEIJO PRATO, código 45
`)
  return {
    shellOptions: [
      ...getPortalOptions(portal.url),
      `--data=${folder}`,
      `--feed=${feed.url}`,
      `--feed-key=${feedKey}`,
      `--diagnostic-key=${diagnosticKey}`,
    ],
    close: () =>
      Promise.all([portal.close(), printer.close(), kitchen.close(), card.close(), feed.close(), scale?.close()]),
  }
}
