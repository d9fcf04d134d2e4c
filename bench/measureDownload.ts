import { setTimeout as sleep } from 'node:timers/promises'
import { waitFor } from '../test/operator/ShellProcess'
import { openTerminal, type Terminal } from '../test/terminal'
import { measureInserts } from './measureInserts'
import { timeToPaint } from './paintClock'
import { type Figure, inMs, inTimes } from './statistics'
import { waitForCatalogue } from './waitForCatalogue'

const GOAL = 1.3
const LONG_TASK_MS = 50
/** The page is at rest once it has worked less than this share of so many seconds in a row. */
const RESTING_SHARE = 0.05
const RESTING_S = 3
const REST_GOAL_MS = 60_000
const PATIENCE_MS = 600_000
const inSeconds = (ms: number) => `${(ms / 1000).toFixed(1)} s`

type WatchedWindow = {
  synchronizeAll: () => Promise<unknown>
  load: { firstPageAt?: number; longestTask: number }
}

/** A large catalogue comes to a terminal, from its first page until the last product is found by name and scanned. */
export async function measureDownload(products: number, tell: (figures: Figure[]) => void): Promise<void> {
  // The supervisor: she may cancel a sale without asking anybody.
  const terminal = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', operator: 'sup' })
  try {
    await terminal.reach('HelperSynchronizer', state => !Object.values(state).includes(true))
    const devices = await terminal.portal.records('device')
    await terminal.portal.reset({ products })
    await terminal.portal.records('device', devices)
    await terminal.prepareStore()

    // Every tenth product is a biscuit. The time that the operator takes to type the last one's name does not count.
    await terminal.type(`bis n${products - (products % 10)}`)
    await terminal.reachStatus('STATUS_SEARCHING_PRODUCT')
    await terminal.evaluate(startDownload)
    await waitForCatalogue(terminal, products)
    const foundAt = await searchUntilFound(terminal)
    const { firstPageAt = 0, longestTask } = await terminal.evaluate(() => (window as unknown as WatchedWindow).load)
    const download = foundAt - firstPageAt
    const rest = (await waitForRest(terminal)) - firstPageAt
    const inserts = await measureLimit(terminal)
    tell([
      {
        name: `carga de ${products} produtos, até achar o último pelo nome`,
        measured: `${inSeconds(download)} = ${inTimes(download / inserts)}`,
        limit: `${inSeconds(inserts)} para só gravar os mesmos produtos e códigos`,
        goal: '≤ 1,3 ×',
        isMet: download <= GOAL * inserts,
      },
      {
        name: 'a tarefa mais longa da tela durante a carga',
        measured: longestTask > 0 ? inMs(longestTask) : `nenhuma acima de ${LONG_TASK_MS} ms`,
        limit: 'o navegador só informa as longas',
        goal: `≤ ${LONG_TASK_MS} ms`,
        isMet: longestTask <= LONG_TASK_MS,
      },
      {
        name: 'da primeira página até o terminal em repouso',
        measured: inSeconds(rest),
        limit: `menos de ${RESTING_SHARE * 100} % de trabalho da tela por ${RESTING_S} s`,
        goal: `≤ ${inSeconds(REST_GOAL_MS)}`,
        isMet: rest <= REST_GOAL_MS,
      },
    ])
  } finally {
    await terminal.close()
  }
}

/** Runs in the page. */
function startDownload(): void {
  const page = window as unknown as WatchedWindow
  page.load = { longestTask: 0 }
  new PerformanceObserver(list => {
    for (const { entryType, name, startTime, duration } of list.getEntries()) {
      if (entryType === 'longtask') page.load.longestTask = Math.max(page.load.longestTask, duration)
      else if (name.endsWith('/synchronize/product')) page.load.firstPageAt ??= startTime
    }
  }).observe({ entryTypes: ['longtask', 'resource'] })
  void page.synchronizeAll()
}

/** Searches until the list has the product, and answers the page's time then. */
async function searchUntilFound(terminal: Terminal): Promise<number> {
  // A blank more asks again and means the same.
  await waitFor(async () => {
    await timeToPaint(terminal, () => terminal.page.keyboard.press('Space'), 'search')
    return (await terminal.state('SceneSale')).searchProductResult.length > 0
  }, PATIENCE_MS)
  const time = await terminal.evaluate(() => performance.now())
  await terminal.press('Escape')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  return time
}

/** The page keeps the result: one question to it must not last for minutes. */
async function measureLimit(terminal: Terminal): Promise<number> {
  await terminal.evaluate(`void (${measureInserts})().then(spent => { window.inserts = spent })`)
  return Number(
    await terminal.page
      .waitForFunction('window.inserts', { polling: 1000, timeout: PATIENCE_MS })
      .then(value => value.jsonValue()),
  )
}

/** Answers the page's time when it came to rest. */
async function waitForRest(terminal: Terminal): Promise<number> {
  const readWork = async () => (await terminal.page.metrics()).TaskDuration ?? 0
  for (let resting = 0, before = await readWork(); resting < RESTING_S; ) {
    await sleep(1000)
    const now = await readWork()
    resting = now - before < RESTING_SHARE ? resting + 1 : 0
    before = now
  }
  return (await terminal.evaluate(() => performance.now())) - RESTING_S * 1000
}
