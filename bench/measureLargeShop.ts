/*
 * Takes one terminal through its start, its scans at the traditional counter and its scans at the
 * categorized one, handing each group of figures to `tell` as soon as it is ready. The order
 * matters: the catalogue must be loaded before the start is measured on the same data folder, and
 * the sale model changes only after the first scans.
 */
import { buildTerminal } from '../scripts/buildTerminal'
import { openTerminal } from '../test/terminal'
import { measureScan } from './measureScan'
import { measureStart } from './measureStart'
import type { Figure } from './statistics'
import { waitForCatalogue } from './waitForCatalogue'

/** One terminal with a large catalogue, from its start to its sales. */
export async function measureLargeShop(products: number, tell: (figures: Figure[]) => void): Promise<void> {
  const terminal = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', operator: null, products })
  try {
    await waitForCatalogue(terminal, products)
    await terminal.kill()
    const { dataFolder, portal } = terminal
    const build = await buildTerminal()
    tell(await measureStart({ build, dataFolder, portalAddress: portal.url, platform: undefined }))

    // The supervisor: she may cancel a sale without asking anybody.
    await terminal.start({ operator: 'sup' })
    tell(await measureScan(terminal, products))

    // The changed setting is fetched by synchronizing; waiting for a tile keeps the scans from
    // beginning on the old screen.
    await portal.settings({ general: { saleModel: 'SALEMODEL_CATEGORIZED' } })
    await terminal.synchronize()
    await terminal.page.waitForSelector('.CategoryTile')
    const onTouchScreen = (figure: Figure) => ({ ...figure, name: `tela de toque: ${figure.name}` })
    tell((await measureScan(terminal, products)).map(onTouchScreen))
  } finally {
    await terminal.close()
  }
}
