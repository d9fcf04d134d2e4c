import { expect, test } from 'vitest'
import { startPortal } from '../standins/portal'
import { type DemoCommandName, runDemoCommand } from './demoCommands'

const NAMES: DemoCommandName[] = ['peso', 'pedido', 'conta', 'pix']

test('a visitor plays the other side by typing, and hears what went wrong', async () => {
  const portal = await startPortal()
  const weights: number[] = []
  const scale = { put: (grams: number) => void weights.push(grams) }
  const type = (line: string) => runDemoCommand(NAMES, { portal, scale, bags: null }, line)
  try {
    expect(await type(' Peso 812g ')).toBe('A balança marca 812 g.')
    expect(await type('peso 0,5')).toMatch('Informe o peso')
    expect(weights).toEqual([812])

    expect(await type('pedido 77')).toMatch('Há os pedidos')
    expect(await type('pedido 1001')).toMatch('foi feito')

    expect(await type('pix')).toMatch('Nenhum Pix')
    await portal.records('pixpayment', [{ idpixpayment: 'a', status: 'pending' }])
    expect(await type('PIX')).toBe('O Pix foi pago.')

    expect(await type('conta')).toMatch('A mesa está aberta')
    await portal.records('presale', [{ idpresale: 'comanda-7', status: 'closed' }])
    expect(await type('conta')).toMatch('A mesa 7 foi paga')

    expect(await type('sacola 350'), 'a word of another shop').toBeNull()
  } finally {
    await portal.close()
  }
})
