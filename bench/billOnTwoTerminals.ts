import { setTimeout as sleep } from 'node:timers/promises'
import type { Portal } from '../standins/portal'
import { waitFor } from '../test/operator/ShellProcess'
import { openTerminal, type Terminal } from '../test/terminal'
import { randomFrom } from './randomFrom'

const ORDERS_PER_ROUND = 5
const PATIENCE_MS = 120_000
/** About as long as a round of billing takes. */
const LATEST_CUT_MS = 1200
const LOSABLE = [
  '/food99/order-document-claim',
  '/food99/order-document-release',
  '/food99/order-document',
  '/fiscal/transmit',
]

type Row = Record<string, unknown>

/**
 * Two checkouts close their cashiers at once, which bills the same 99Food orders on both, while answers get lost and one
 * of them loses its power. Answers what is wrong at the end.
 */
export async function billOnTwoTerminals(orders: number, seed: number): Promise<{ cuts: number; faults: string[] }> {
  const random = randomFrom(seed)
  const pick = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]
  const food99 = { active: true, autoConfirm: true, generateDocumentsOnCloseCashier: true }
  const options = { saleModel: 'SALEMODEL_TRADITIONAL', pace: 60, settings: { food99 } }
  const first = await openTerminal(options)
  const { portal } = first
  const terminals = [first]
  try {
    terminals.push(await openTerminal({ ...options, portal, operator: 'caio' }))
    let cuts = 0
    for (let placed = 0; placed < orders; cuts += 1) {
      for (let count = 0; count < ORDERS_PER_ROUND; count += 1) {
        await portal.order(pick(['4711', '4712']), { receive_address: { name: `Cliente ${++placed}` } })
      }
      await Promise.all(terminals.map(terminal => waitForOrders(terminal, placed)))
      for (const path of [pick(LOSABLE), pick(LOSABLE)])
        await portal.script({ path, skip: Math.floor(random() * 3), lose: true })
      await Promise.all(terminals.map(startClosing))
      await sleep(random() * LATEST_CUT_MS)
      const victim = pick(terminals)
      await victim.kill()
      // Half the time the operator goes back to the sale scene, where the interrupted sale is restored.
      await victim.start({ cashierOpen: random() < 0.5 })
      await Promise.all(terminals.map(waitForClosing))
      console.log(`  ${placed} de ${orders} pedidos, ${cuts + 1} quedas`)
    }

    await portal.script()
    for (const terminal of terminals) {
      await startClosing(terminal)
      await waitForClosing(terminal)
      await terminal.synchronize()
    }
    return { cuts, faults: await findFaults(portal, terminals) }
  } finally {
    for (const terminal of terminals.reverse()) await terminal.close()
  }
}

async function waitForOrders(terminal: Terminal, count: number): Promise<void> {
  await waitFor(async () => (await terminal.rows('food99order')).length >= count, PATIENCE_MS)
}

export async function startClosing(terminal: Terminal): Promise<void> {
  await terminal.evaluate(() => window._history?.push('/Home'))
  await terminal.see('Sincronizar tudo')
  while ((await terminal.state('HelperDialog')).dialogs.length) {
    await terminal.evaluate(() => document.querySelector<HTMLElement>('.modal-footer .btn')?.click())
  }
  await terminal.evaluate(() => window._history?.push('/Home'))
  const tile = await terminal.page.waitForSelector('.HomeMenuTile:enabled ::-p-text(Fechar caixa)')
  await tile?.evaluate(label => label.closest('button')?.click())
}

/** Waits until the veil is down and stays down: then the closing has billed what it could. */
export async function waitForClosing(terminal: Terminal): Promise<void> {
  let calmLooks = 0
  await waitFor(async () => {
    await sleep(100)
    calmLooks = (await terminal.state('HelperLoading')).show ? 0 : calmLooks + 1
    return calmLooks >= 5
  }, PATIENCE_MS)
}

/** Each order has a customer of its own, whose name is on its document. */
async function findFaults(portal: Portal, terminals: readonly Terminal[]): Promise<string[]> {
  const stored = (await Promise.all(terminals.map(terminal => terminal.rows('document')))).flat()
  const orders = await portal.records('food99order')
  const faults = orders.flatMap(order => {
    const { name } = (order.detail as { receive_address: Row }).receive_address
    const documents = stored.filter(document => document.customer_name === name)
    if (documents.length !== 1 || !documents[0].document_number) return [`${name}: ${documents.length} documentos`]
    return documents[0].iddocument === order.documentId ? [] : [`${name}: o Portal não conhece o cupom`]
  })
  const authorized = (await portal.records('fiscal')).length
  return authorized === orders.length
    ? faults
    : [...faults, `${authorized} cupons autorizados para ${orders.length} pedidos`]
}
