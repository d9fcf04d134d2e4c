import type { KeyInput } from 'puppeteer-core'
import { openTerminal, type Terminal } from '../test/terminal'
import { timeToPaint } from './paintClock'
import { type Figure, inMs, median, percentile } from './statistics'

const GOAL_MS = 50
const WORDS = ['gaveta', 'cpf', 'imprimir', 'sangria', 'nfc', 'escuro']
const TICKS = 40

/** Typing in the search and ticking a box, on a page with every panel open. */
export async function measureSettings(): Promise<Figure[]> {
  const sections = ['balance', 'presale', 'budget', 'saleReturn', 'stock', 'covenant', 'waitsale', 'tef']
  const settings = Object.fromEntries(sections.map(section => [section, { active: true }]))
  const terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    cashierOpen: false,
    settings,
  })
  try {
    await terminal.click('Ajustes')
    await terminal.see('Ajustes do sistema')
    // Each word is taken back letter by letter: the last one brings the whole page back.
    const keys = WORDS.flatMap(word => [...word, ...Array(word.length).fill('Backspace')]) as KeyInput[]
    const letters = await timeKeys(terminal, keys)
    // The printer's switch shows and hides the most fields.
    await terminal.page.focus('[data-panel="printer"] input')
    const ticks = await timeKeys(terminal, Array(TICKS).fill('Space'))
    return [toFigure('letra da busca de ajustes', letters), toFigure('caixa marcada nos ajustes', ticks)]
  } finally {
    await terminal.close()
  }
}

async function timeKeys(terminal: Terminal, keys: readonly KeyInput[]): Promise<number[]> {
  const times: number[] = []
  for (const key of keys) times.push(await timeToPaint(terminal, () => terminal.page.keyboard.press(key), 'entry'))
  return times
}

function toFigure(name: string, times: readonly number[]): Figure {
  return {
    name: `${name} até a tela pintada (95 de 100)`,
    measured: inMs(percentile(times, 95)),
    limit: `mediana ${inMs(median(times))}, ${times.length} teclas`,
    goal: `< ${GOAL_MS} ms`,
    isMet: percentile(times, 95) < GOAL_MS,
  }
}
