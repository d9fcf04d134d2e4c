import type { KeyInput } from 'puppeteer-core'
import { openTerminal, type Terminal } from '../test/terminal'
import { timeToPaint } from './paintClock'
import { type Figure, toKeyFigure } from './statistics'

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
    return [
      toKeyFigure('letra da busca de ajustes', letters, GOAL_MS),
      toKeyFigure('caixa marcada nos ajustes', ticks, GOAL_MS),
    ]
  } finally {
    await terminal.close()
  }
}

async function timeKeys(terminal: Terminal, keys: readonly KeyInput[]): Promise<number[]> {
  const times: number[] = []
  for (const key of keys) times.push(await timeToPaint(terminal, () => terminal.page.keyboard.press(key), 'entry'))
  return times
}
