import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { buildTerminal } from '../scripts/buildTerminal'
import { startPortal } from '../standins/portal'
import { openTerminal } from '../test/terminal'
import { measureDownload } from './measureDownload'
import { measurePayment } from './measurePayment'
import { measureScan } from './measureScan'
import { measureSearch } from './measureSearch'
import { measureStart } from './measureStart'
import type { Figure } from './statistics'

/** One terminal with a large catalogue, from its first synchronization to its sales. */
export async function measureLargeShop(products: number, tell: (figures: Figure[]) => void): Promise<void> {
  const portal = await startPortal({ moreProducts: products })
  const dataFolder = mkdtempSync(path.join(tmpdir(), 'quenvar-'))
  // She may cancel a sale by herself.
  const options = { portal, dataFolder, saleModel: 'SALEMODEL_TRADITIONAL', operator: 'sup' }
  try {
    const newTerminal = await openTerminal({ ...options, operator: null })
    try {
      tell(await measureDownload(newTerminal, products))
    } finally {
      await newTerminal.close()
    }

    const build = await buildTerminal()
    tell(await measureStart({ build, dataFolder, portalAddress: portal.url, platform: undefined }))

    const terminal = await openTerminal(options)
    try {
      // Its printer stands at another address than before.
      await terminal.prepareStore(String((await terminal.state('HelperSettings')).server.deviceId))
      await terminal.synchronize()
      tell(await measureScan(terminal, products))
      tell(await measureSearch(terminal))
      tell(await measurePayment(terminal))
    } finally {
      await terminal.close()
    }
  } finally {
    await portal.close()
    rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 })
  }
}
