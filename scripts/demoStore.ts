import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { createCardTerminal } from '../standins/card/createCardTerminal'
import { startFeed } from '../standins/feed/startFeed'
import { DEMO_REGISTRATION, type Portal, startPortal } from '../standins/portal'
import { type CategoryId, DEMO_CATEGORIES } from '../standins/portal/demo/categories'
import { DEMO_PRODUCTS, type DemoProduct } from '../standins/portal/demo/products'
import { getPortalOptions } from '../standins/portal/getPortalOptions'
import { DEMO_IFOOD_CODE } from '../standins/portal/outside/ifood'
import { DEMO_PIX_TOKEN } from '../standins/portal/outside/pixProvider'
import { mergeSections } from '../standins/portal/storeSettings'
import { startPrinter } from '../standins/printer'
import { type Scale, startScale } from '../standins/scale'
import { DEMO_COMMANDS, listenToConsole } from './demoCommands'
import { DEMO_SHOPS, type DemoShop } from './demoShops'

const PORTAL_PORT = 4100
const DEMO_FOLDER = path.resolve(process.env.BUILD_FOLDER ?? 'build', 'demo')

/**
 * Inferred from what `openDemoStore` returns, so a partner added there reaches
 * `introduceDemoStore` without a second declaration.
 */
export type DemoStore = Awaited<ReturnType<typeof openDemoStore>>

/** A shop with its back office, printers, scales and bank; terminal and cards are remembered from start to start. */
export async function openDemoStore(name: string, folder = path.join(DEMO_FOLDER, name)) {
  const shop = DEMO_SHOPS[name]
  mkdirSync(folder, { recursive: true })
  const printer = await startConsolePrinter('Impressora do caixa')
  const kitchen = await startConsolePrinter('Impressora da cozinha')
  const card = createCardTerminal({ delayMs: 1500, file: path.join(folder, 'bank.json') })
  card.installIntPosClients(folder)
  const scale = startDemoScale()
  scale?.put(shop.grams ?? 0)
  // Only a shop with a `securityBalance` section gets this second scale. For the others null turns
  // that section off in the settings below.
  const bags = shop.settings.securityBalance ? startDemoScale() : null
  const feed = await startFeed()

  // Shop and devices may name the same section: the buffet's `balance` brings its ticket layout,
  // the one below the scale's port.
  const settings = mergeSections(shop.settings, {
    // The visitor reads and types in the console beside the window.
    general: { fullScreen: false },
    pizza: { enabled: true },
    printer: { ...printer.settings(), completeProductName: true, printProductComplements: true },
    tef: card.settings('paygo'),
    mercadopago: { active: true, accessToken: DEMO_PIX_TOKEN },
    balance: getScaleSettings(scale),
    securityBalance: getScaleSettings(bags),
  })
  const file = path.join(folder, 'portal.json')
  const start = (port?: number) => startPortal({ port, file, settings, comandas: shop.comandas })
  // When the start on port 4100 fails, as when another demo holds it, the portal starts once more
  // without a given port. Whoever needs the address must therefore take it from `portal.url`.
  const portal = await start(PORTAL_PORT).catch(() => start())
  await stockStore(shop, portal, kitchen.address)

  // The shell's options name key files, not keys, so each key is written into the shop's folder
  // and its path answered.
  const writeKey = (file: string, key: string) => {
    writeFileSync(path.join(folder, file), key)
    return path.join(folder, file)
  }
  return {
    shop,
    partners: { portal, printer, card, scale, bags },
    /** Leads the shell to this store. */
    shellOptions: [
      ...getPortalOptions(portal.url),
      `--data=${folder}`,
      `--feed=${feed.url}`,
      `--feed-key=${writeKey('feed.pem', feed.publicKey)}`,
      `--diagnostic-key=${writeKey('diagnostic.pem', portal.diagnosticKey)}`,
    ],
    // `kitchen` and `feed` are closed here although `partners` does not list them. The scales may
    // be null, hence the `?.`.
    close: () => Promise.all([portal, printer, kitchen, card, feed, scale, bags].map(partner => partner?.close())),
  }
}

/** Tells the visitor how to get in and what to try, and lets him play the other side from the console. */
export function introduceDemoStore({ shop, partners }: DemoStore): void {
  const commands = shop.commands.map(name => DEMO_COMMANDS[name])
  // `ajuda` is no command: `runDemoCommand` answers null to it, as to any unknown word, and the
  // guide is printed again. The padding to 23 characters lines up the descriptions: `peso 812`
  // gets 15 spaces.
  const guide = [
    '',
    `Loja de demonstração: ${partners.portal.url}`,
    `  Cadastro do terminal   CNPJ ${DEMO_REGISTRATION.cnpj}   token ${DEMO_REGISTRATION.token}   número 1`,
    '  Operadora              usuário ana   senha 1234',
    '  Supervisora            usuário sup   senha 9999',
    'Experimente:',
    ...shop.hints.map(hint => `  ${hint}`),
    'Digite neste console:',
    ...commands.map(({ example, does }) => `  ${example.padEnd(23)}${does}`),
    '  ajuda                  repete estas linhas',
    '',
  ].join('\n')
  console.log(guide)
  listenToConsole(shop.commands, partners, guide)
}

/** What this shop sells, and how it is paid. */
async function stockStore(
  { settings, menu, offMenu = [], commands }: DemoShop,
  portal: Portal,
  kitchenAddress: string,
) {
  // Without a kitchen nobody bakes a pizza.
  const active = 'presale' in settings ? 1 : 0
  // The pizza sizes are read only to learn which products they belong to; `active` is then set on
  // those products.
  const pizzas = await portal.records('pizzasize')
  await portal.records(
    'product',
    pizzas.map(({ idproduct }) => ({ reference: idproduct, active })),
  )
  if (menu) await writeMenu(menu, offMenu, portal)
  await portal.records('productionplace', [{ reference: 'cozinha', address: kitchenAddress }])
  // Delivery orders can be paid only where the visitor can place them: `pedido` among the commands
  // sets both marketplaces to 1, otherwise to 0.
  const takesOrders = commands.includes('pedido')
  await portal.records('paymentmethod', [
    { reference: 'pix', mercadopago: 1 },
    ...['ifood', 'food99'].map(reference => ({ reference, active: takesOrders ? 1 : 0 })),
  ])
  const { authorizationCode: idifoodcode, authorizationCodeVerifier: verifier } = DEMO_IFOOD_CODE
  await portal.records('ifoodcode', [{ idifoodcode, verifier }])
}

/**
 * Leaves only these categories, and all but these products, on the menu. What is off it can still be sold by its code:
 * delivery orders name it.
 */
async function writeMenu(menu: readonly CategoryId[], offMenu: readonly string[], portal: Portal): Promise<void> {
  // The place in `menu` gives the order, counted from 1: for the restaurant `lanches` is 1 and
  // `doces` 4. A category that is not in it gets -1 + 1 = 0, and is inactive as well.
  await portal.records(
    'category',
    DEMO_CATEGORIES.map(({ reference }) => ({
      reference,
      active: menu.includes(reference) ? 1 : 0,
      catalogorder: menu.indexOf(reference) + 1,
    })),
  )
  const isOffered = ({ idcategory, reference }: DemoProduct) =>
    menu.some(category => category === idcategory) && !offMenu.includes(reference)
  // Only products that fail one of the two tests are written, and only their catalog status and
  // favorite mark; `active` stays as it is.
  const others = DEMO_PRODUCTS.filter(product => !isOffered(product))
  await portal.records(
    'product',
    others.map(({ reference }) => ({ reference, statuscatalog: 'inactive', favorite: 0 })),
  )
}

function startConsolePrinter(title: string) {
  // Matches only when the mark is the whole line, with a single digit, so `[gaveta 1]` becomes a
  // sentence and receipt text that merely contains it stays.
  const describe = (line: string) => line.replace(/^\[gaveta \d\]$/, '[a gaveta do dinheiro abriu]')
  return startPrinter({
    onJob: ({ lines }) => console.log(`\n── ${title} ──\n${lines.map(describe).join('\n')}\n`),
  })
}

/** Only Linux gives a scale its pseudo serial port; elsewhere the weight is typed. */
function startDemoScale(): Scale | null {
  return process.platform === 'linux' ? startScale() : null
}

/**
 * Null covers both a system without scales and a shop without this one; no port is set then.
 */
function getScaleSettings(scale: Scale | null) {
  return scale ? { active: true, port: scale.path } : { active: false }
}
