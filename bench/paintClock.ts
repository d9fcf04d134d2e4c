import type { AppState } from '../src/app/core/store'
import type { Terminal } from '../test/terminal'

type TimedWindow = { getState: () => AppState; painted: Promise<number | null> }

/** What the operator waits for after a key; "frame" is any next picture. */
export type Sight = 'line' | 'cartLine' | 'search' | 'change' | 'entry' | 'presale' | 'frame'

const PATIENCE_MS = 20_000

/** The time from a key (of several the last one) to the first painted frame that shows its effect. */
export async function timeToPaint(
  terminal: Terminal,
  press: () => Promise<void>,
  sight: Sight,
  line = 0,
): Promise<number> {
  const options: [Sight, number, number] = [sight, line, PATIENCE_MS]
  await terminal.evaluate(startPaintClock, ...options)
  await press()
  const time = await terminal.evaluate(() => (window as unknown as TimedWindow).painted)
  if (time === null) throw new Error(`"${sight}" (${line}) não apareceu na tela:\n${await terminal.text()}`)
  return time
}

/** Runs in the page, like the next one: nothing from outside may be used in them. */
function startPaintClock(sight: Sight, line: number, patience: number): void {
  const page = window as unknown as TimedWindow
  const textOf = (selector: string) => [...document.querySelectorAll(selector)].at(-1)?.textContent ?? ''
  let resultBefore = page.getState().SceneSale.searchProductResult
  const readEntry = () => {
    const { value, checked } = document.activeElement as HTMLInputElement
    return `${value} ${checked}`
  }
  const entryBefore = readEntry()
  const selectedBefore = page.getState().SceneSale.selectedPreSale?.idpresale
  const isShown = {
    // The focused field or box has changed, and with it whatever follows from it.
    entry: () => readEntry() !== entryBefore,
    line: () => textOf('.SumaryPanelProductListItem').startsWith(`Nº: ${line}\u2002`),
    // The bench's products end their names with their number.
    cartLine: () => textOf('.CartLine strong').endsWith(` N${line}`),
    change: () => textOf('.paymentChangeValue') !== '',
    frame: () => true,
    presale: () => {
      const { selectedPreSale } = page.getState().SceneSale
      const isAnswered = selectedPreSale?.idpresale !== selectedBefore || readEntry() !== entryBefore
      return isAnswered && textOf('.PreSaleEntry[aria-current=true] .head strong') === selectedPreSale?.identificator
    },
    search: () => {
      const { searchProductResult: result } = page.getState().SceneSale
      // The touch counter draws a screen full, and leaves its categories in view while nothing is found.
      const drawn = document.querySelectorAll('.SearchList li, .ProductTile, .SelectionGrid .hint')
      const expected = result[drawn.length - 1]?.name ?? (drawn.length > 0 ? 'Nenhum' : '')
      const isAnswered = result !== resultBefore && (drawn.length > 0 || result.length === 0)
      return isAnswered && (drawn[drawn.length - 1]?.textContent ?? '').startsWith(expected)
    },
  }[sight]

  const deadline = performance.now() + patience
  let pressedAt: number | null = null
  const note = (event: KeyboardEvent) => {
    pressedAt = event.timeStamp
    // The list of the last letter may have grown until this key.
    resultBefore = page.getState().SceneSale.searchProductResult
  }
  window.addEventListener('keydown', note, true)
  page.painted = new Promise(resolve => {
    // A message sent from a frame arrives once that frame is painted.
    const afterPaint = new MessageChannel()
    const askForFrame = () => requestAnimationFrame(() => afterPaint.port2.postMessage(null))
    afterPaint.port1.onmessage = () => {
      const now = performance.now()
      const isPainted = pressedAt !== null && isShown()
      if (!isPainted && now < deadline) return askForFrame()
      window.removeEventListener('keydown', note, true)
      afterPaint.port1.close()
      resolve(isPainted && pressedAt !== null ? now - pressedAt : null)
    }
    askForFrame()
  })
}

/** How long a frame lasts here when nothing happens. */
export async function measureFrame(): Promise<number> {
  const times: number[] = []
  for (let frame = 0; frame < 120; frame += 1) {
    times.push(await new Promise<number>(resolve => requestAnimationFrame(resolve)))
  }
  const gaps = times.slice(1).map((time, index) => time - (times[index] ?? time))
  return gaps.sort((a, b) => a - b)[Math.floor(gaps.length / 2)] ?? 0
}
