import { cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { type ShellOptions, ShellProcess } from '../test/operator/ShellProcess'
import { type Figure, inMs, inTimes, median } from './statistics'

const STARTS = 5
/** Times an empty page. */
const GOAL = 1.3
/** The logo stands this long in any case, so that it can be read; it is no work of the terminal. */
const LOGO_MS = 1000
const BARE_PAGE = '<!doctype html><html lang="pt-BR"><head><title>PDV</title></head><body>PDV</body></html>'

/** The start of the program until the login is painted, beside the same window with a page that only says a word. */
export async function measureStart(options: ShellOptions): Promise<Figure[]> {
  const bareFolder = mkdtempSync(path.join(tmpdir(), 'quenvar-bare-'))
  try {
    const bare = { ...options, build: createBareBuild(options.build, bareFolder), dataFolder: `${bareFolder}/data` }
    mkdirSync(bare.dataFolder)
    const bareTimes: number[] = []
    const times: number[] = []
    // The first start of each is the warm-up; then they take turns, so that a busy moment meets both.
    for (let start = 0; start <= STARTS; start += 1) {
      const [bareTime, time] = [await startUntil(bare, 'body'), await startUntil(options, '.LoginScene input')]
      if (start === 0) continue
      bareTimes.push(bareTime)
      times.push(time - LOGO_MS)
    }
    const ratio = median(times) / median(bareTimes)
    return [
      {
        name: 'abertura até o login (mediana, sem o segundo do logotipo)',
        measured: `${inMs(median(times))} = ${inTimes(ratio)}`,
        limit: `${inMs(median(bareTimes))} para uma página vazia`,
        goal: `< ${inTimes(GOAL)}`,
        isMet: ratio < GOAL,
      },
    ]
  } finally {
    rmSync(bareFolder, { recursive: true, force: true, maxRetries: 5 })
  }
}

function createBareBuild(build: string, folder: string): string {
  cpSync(path.join(build, 'shell'), path.join(folder, 'shell'), { recursive: true })
  symlinkSync(path.join(build, 'node_modules'), path.join(folder, 'node_modules'), 'junction')
  mkdirSync(path.join(folder, 'app'))
  writeFileSync(path.join(folder, 'app', 'index.html'), BARE_PAGE)
  return folder
}

async function startUntil(options: ShellOptions, selector: string): Promise<number> {
  const startedAt = Date.now()
  const shell = await ShellProcess.start(options)
  try {
    return (await shell.page.evaluate(waitForPaint, selector)) - startedAt
  } finally {
    await shell.quit()
  }
}

/** Runs in the page: the time of day at which this was painted. */
async function waitForPaint(selector: string): Promise<number> {
  const isThereAlready = document.querySelector(selector) !== null
  while (!document.querySelector(selector)) await new Promise(resolve => requestAnimationFrame(resolve))
  // A message sent from a frame arrives once that frame is painted.
  const { port1, port2 } = new MessageChannel()
  await new Promise(resolve => {
    port1.onmessage = resolve
    port2.postMessage(null)
  })
  port1.close()
  const [firstPaint] = performance.getEntriesByName('first-contentful-paint')
  return performance.timeOrigin + (isThereAlready && firstPaint ? firstPaint.startTime : performance.now())
}
