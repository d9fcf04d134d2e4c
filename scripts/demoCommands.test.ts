/*
 * Plays one visitor's session against a portal that is started for this test and closed at its
 * end. Each typed line goes through `runDemoCommand`, and the test checks the answer and what the
 * command left on the scale or in the portal's tables. The steps share those tables, so their
 * order counts: an order is placed, then sent off, then concluded.
 */
import { expect, test } from 'vitest'
import { startPortal } from '../standins/portal'
import { type DemoCommandName, runDemoCommand } from './demoCommands'

/**
 * `sacola` is left out on purpose: the last check gets null although the command exists.
 */
const NAMES: DemoCommandName[] = ['peso', 'pedido', 'recebido', 'conta', 'pix']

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
    for (const [number, status] of [
      ['1007', { fullCode: 'DISPATCHED' }],
      ['4711', { status: 'DELIVERED' }],
    ] as const) {
      expect(await type(`pedido ${number}`)).toMatch('foi feito')
      expect(await type(`recebido ${number}`)).toMatch('não está a caminho')
      // The last row of both tables joined: iFood's order in the first round, 99Food's in the
      // second, since its table comes after.
      const [order] = [...(await portal.records('ifoodorder')), ...(await portal.records('food99order'))].slice(-1)
      await portal.orderEvent(String(order?.orderId), status)
      expect(await type(`recebido ${number}`)).toMatch('foi concluído')
    }
    for (const table of ['ifoodorder', 'food99order'])
      expect(await portal.records(table)).toMatchObject([{ status: 'CONCLUDED' }])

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
