/*
 * Polls the terminal's synchronizer state until enough products are counted and no product
 * synchronization is running, and throws after ten minutes.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Terminal } from '../test/terminal'

const PATIENCE_MS = 600_000
const POLL_MS = 100

/** Until the terminal has so many products, with their codes. */
export async function waitForCatalogue(terminal: Terminal, products: number): Promise<void> {
  const deadline = performance.now() + PATIENCE_MS
  while (performance.now() < deadline) {
    const { productTotal, synchronizingProduct } = await terminal.state('HelperSynchronizer')
    // An undefined total becomes NaN, which fails the comparison, so polling goes on.
    if (Number(productTotal) >= products && !synchronizingProduct) return
    await sleep(POLL_MS)
  }
  throw new Error(`Os ${products} produtos não chegaram ao terminal.`)
}
