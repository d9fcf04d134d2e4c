/** The day of an operator who knows each way by heart, and goes it without a look at the screen. */

import { afterAll, beforeAll, describe, test } from 'vitest'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal
beforeAll(async () => {
  terminal = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', operator: null })
}, 120_000)
afterAll(() => terminal?.close())

const WAYS = [
  { name: 'the login', types: 'ana Enter 1234 Enter', leadsTo: /Abrir caixa/i },
  { name: 'the amount in the drawer, and its opening', types: 'a 10000 Enter Enter', leadsTo: 'INFORME O PRODUTO' },
  {
    name: 'a sale that a supervisor lets cancel',
    types: '101 Enter F4 sup Tab 9999 Enter Enter',
    leadsTo: /Itens\s+0/,
  },
  { name: 'back to the menu', types: 'F12 Enter', leadsTo: /Fechar caixa/i },
  { name: 'the settings, which a supervisor opens', types: 'j sup Enter 9999 Enter', leadsTo: 'Ajustes do sistema' },
  { name: 'the count and the closing', types: 'f 10000 Enter 0 Enter 0 Enter Enter', leadsTo: 'Login de acesso' },
]

describe.each([100, 200])('%i ms a key', pace => {
  test.each(WAYS)('$name', async ({ types, leadsTo }) => {
    await terminal.hands.typeOn(types, pace)
    await terminal.read(leadsTo)
    if (leadsTo === 'Ajustes do sistema') await terminal.click('Voltar')
  })
})
