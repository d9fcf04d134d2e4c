/*
 * Times what a guest sees at a self-service screen and checks that the screen saver does not pile
 * up pictures. One terminal serves all three measurements and is switched between them by its
 * settings. The screen saver goes first and is turned off again before the menu and the cart are
 * touched. Times are set beside the length of a frame, memory beside an earlier reading of the
 * same heap.
 */
import { changeSettings } from '../test/operator/changeSettings'
import { openTerminal, type Terminal } from '../test/terminal'
import { scanLine } from './measureScan'
import { measureFrame } from './paintClock'
import { type Figure, inMs, median, percentile } from './statistics'

/**
 * Also the size of the catalogue that the cart scans from, so it must not fall below CART_LINES
 * plus SAMPLES, here 200.
 */
const DISHES = 500
const CART_LINES = 100
const SAMPLES = 100
const PICTURES = 200

/** What a guest waits for: his line in a full cart and a category of a long menu. And what the screen saver keeps. */
export async function measureGuestScreens(tell: (figures: Figure[]) => void): Promise<void> {
  const terminal = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', products: DISHES })
  try {
    tell([await measureScreenSaver(terminal)])
    tell([await measureMenu(terminal)])
    tell(await measureCart(terminal))
  } finally {
    await terminal.close()
  }
}

async function measureCart(terminal: Terminal): Promise<Figure[]> {
  await changeSettings(terminal, { general: { saleModel: 'SALEMODEL_SELFCHECKOUT' } })
  await terminal.click('Toque na tela')
  const frame = await terminal.evaluate(measureFrame)
  const times: number[] = []
  for (let line = 1; line <= CART_LINES + SAMPLES; line += 1)
    times.push(await scanLine(terminal, line, line, 'cartLine'))
  const describe = (name: string, time: number, frames: number): Figure => ({
    name,
    measured: `${inMs(time)} = ${(time / frame).toFixed(1)} quadros`,
    limit: `quadro ${inMs(frame)}`,
    goal: `< ${frames} quadros`,
    isMet: time < frames * frame,
  })
  const full = times.slice(CART_LINES)
  return [
    describe(`auto-atendimento: leitura até a linha pintada, ${CART_LINES} linhas (mediana)`, median(full), 2),
    describe('a mesma (99 de 100)', percentile(full, 99), 4),
  ]
}

async function measureMenu(terminal: Terminal): Promise<Figure> {
  await changeSettings(terminal, { general: { saleModel: 'SALEMODEL_CATALOG' } })
  // The last dish stands for the whole menu; its name shows that the list has arrived.
  await terminal.see(`N${DISHES}`)
  const frame = await terminal.evaluate(measureFrame)
  const time = percentile(await terminal.evaluate(touchCategories), 95)
  return {
    name: `cardápio de ${DISHES} pratos: toque até a categoria pintada (95 de 100)`,
    measured: inMs(time),
    limit: `quadro ${inMs(frame)}`,
    goal: '< 100 ms',
    isMet: time < 100,
  }
}

/** Runs in the page. */
async function touchCategories(): Promise<number[]> {
  const categories = [...document.querySelectorAll<HTMLElement>('.CatalogCategoryRail button')]
  const times: number[] = []
  // Three rounds from the last category to the first. After the first comes the last again, so
  // with two or more categories no touch repeats the one before it, which would already be
  // current.
  for (const category of [...categories, ...categories, ...categories].reverse()) {
    const start = performance.now()
    category.click()
    // A timeout set within an animation frame runs after that frame has been drawn, so the time
    // includes the painting. At least one frame is waited for, even if the category is current at
    // once.
    do await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)))
    while (category.ariaCurrent !== 'true')
    times.push(performance.now() - start)
    // Lets the page settle between touches; the pause is outside the measured time.
    await new Promise(resolve => setTimeout(resolve, 300))
  }
  return times
}

async function measureScreenSaver(terminal: Terminal): Promise<Figure> {
  const images = ['teal', 'navy'].map(id => ({ id, update: '1' }))
  const draw = (color: string) => btoa(`<svg xmlns="http://www.w3.org/2000/svg" style="background:${color}"/>`)
  const rows = images.map(({ id }) => ({ idstorescreensaverimage: id, mime: 'image/svg+xml', content: draw(id) }))
  await terminal.portal.records('screensaverimage', rows)
  // Three seconds of idleness bring up the saver, and then a picture is due every 50 ms, so 200 of
  // them take about ten seconds.
  await changeSettings(terminal, { screenSaver: { active: true, idleMinutes: 0.05, imageSeconds: 0.05, images } })
  await terminal.page.waitForSelector('.ScreenSaverOverlay img')
  const session = await terminal.page.createCDPSession()
  const weighAfter = async (pictures: number) => {
    const held = await terminal.evaluate(countHeldPictures, pictures)
    // Garbage is collected first, so that the reading shows what is still referenced and not what
    // merely awaits collection.
    await session.send('HeapProfiler.collectGarbage')
    return { held, bytes: (await session.send('Runtime.getHeapUsage')).usedSize }
  }
  // The first 20 pictures warm the saver up and give the base. The growth is then that of 200
  // more, not of 200 in all.
  const before = await weighAfter(20)
  const { held, bytes } = await weighAfter(PICTURES)
  await changeSettings(terminal, { screenSaver: { active: false } })
  const growth = bytes / before.bytes
  return {
    name: `proteção de tela: memória após ${PICTURES} imagens`,
    measured: `${growth.toFixed(2)} ×, ${held} imagens retidas`,
    limit: `${(before.bytes / 2 ** 20).toFixed(1)} MB após 20`,
    goal: '< 1,1 ×, no máximo 1',
    isMet: growth < 1.1 && held <= 1,
  }
}

/** Runs in the page: of the next so many pictures, how many handles were not given back. */
function countHeldPictures(pictures: number): Promise<number> {
  const { createObjectURL, revokeObjectURL } = URL
  const held = new Set<string>()
  let shown = 0
  return new Promise(resolve => {
    // A handle made before the count began is not in the set, so giving it back changes nothing.
    URL.revokeObjectURL = handle => {
      held.delete(handle)
      revokeObjectURL(handle)
    }
    URL.createObjectURL = blob => {
      const handle = createObjectURL(blob)
      held.add(handle)
      shown += 1
      if (shown < pictures) return handle
      // The browser's own functions are put back before the answer, so a second count does not
      // wrap the first. The handle just made is still in the set, so a result of 1 means that all
      // the earlier ones were given back.
      Object.assign(URL, { createObjectURL, revokeObjectURL })
      resolve(held.size)
      return handle
    }
  })
}
