/*
 * Plays whole dialogues against the server: a simulated micro terminal connects over a free port,
 * types keys and waits for texts on its display. openFloor sets up the counter, the shell and the
 * server, and gives back ways to connect a device or to bring one to the product prompt. The tests
 * cover typed input, seller and table, failures of the portal, the scale, a device without
 * acknowledgements and a stopped server.
 */
import { setMaxListeners } from 'node:events'
import { expect, onTestFinished, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { openCounter, putProducts } from '@/sale/item/counterFixture'
import type { PizzaSizeRecord, UserRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import { findFreePort } from '../../../../../standins/findFreePort'
import {
  BACKSPACE,
  connectMicroTerminal,
  ENTER,
  ESCAPE,
} from '../../../../../standins/microTerminal/connectMicroTerminal'
import { startShell } from '../../../../../standins/shell/startShell'
import { startMicroTerminalServer } from './startMicroTerminalServer'

// Each echo waits for the same acknowledgement, which Node.js would take for a leak.
setMaxListeners(100)
const [COMANDA, PRODUCT] = ['Informe a comanda:', 'Informe a produto:']
const INSERT = '/presale/product/insert'
const confirm = (item: string) => `Confirma o produto?\n${item}`

async function openFloor(presale: SettingsPatch['presale'] = {}) {
  globalThis.microTerminalDebugLevel = 0
  const settings = {
    presale: { active: true, ...presale },
    general: { activeSellerControl: true },
    balance: { parseLabel: true },
  }
  const counter = await openCounter({ settings })
  onTestFinished(startShell().close)
  const port = await findFreePort()
  const stop = counter.dispatch(startMicroTerminalServer(port))
  onTestFinished(stop)
  const connect = async (options?: { acknowledges: boolean }) => {
    const device = await connectMicroTerminal(port, options)
    onTestFinished(device.close)
    /** Presses the keys and waits for the display. */
    const answer = (keys: string, display: string) => {
      device.type(keys)
      return device.see(display)
    }
    return { ...device, answer }
  }
  // Works only without seller and table control, which would ask more questions before the
  // product.
  const openComanda = async () => {
    const device = await connect()
    await device.see(COMANDA)
    await device.answer(`7${ENTER}`, PRODUCT)
    return device
  }
  return { ...counter, stop, connect, openComanda }
}

test('what is typed at the product prompt, and what the display answers', async () => {
  const device = await (await openFloor()).openComanda()
  await putProducts([{ idproduct: 'grande', name: 'PIZZA GRANDE', price: 0, codes: [['plu', '34']] }])
  await db.pizzasize.add({ idproduct: 'grande' } as PizzaSizeRecord)
  // In *2**101 the driver refuses the first and the last asterisk, leaving 2*101; the longer part,
  // 101, is the code. In 103*101 both parts are equally long, so the second is the code. In the
  // fifth case Enter on nothing and the x are ignored and the 9 is erased, leaving 103. Of
  // nineteen nines eighteen are kept.
  const CASES: [keys: string, display: string][] = [
    ['101', confirm('REFRIGERANTE LATA')],
    ['*2**101', confirm('2*REFRIGERANTE LATA')],
    ['101*12', confirm('12*REFRIGERANTE LATA')],
    ['103*101', confirm('103*REFRIGERANTE LATA')],
    [`${ENTER}1x09${BACKSPACE}3`, confirm('ARROZ 5KG')],
    ['2000045005006', confirm('0500*QUEIJO PRATO')],
    ['2000101000030', confirm('3*REFRIGERANTE LATA')],
    ['0*101', 'Quantidade inválida'],
    ['104', 'Produto sem preço.'],
    ['105', 'Não encontrado!\n105'],
    ['34', 'Pizza não pode ser lançada pelo microterminal.'],
    ['9'.repeat(19), `Não encontrado!\n${'9'.repeat(18)}`],
  ]
  for (const [keys, display] of CASES) {
    await device.answer(keys + ENTER, display)
    // Escape leaves a message as well as a confirmation, and no item is posted.
    await device.answer(ESCAPE, PRODUCT)
  }
  await device.answer(`45${ENTER}`, 'Informe o peso:')
  // 500 grams are 0.5 kg, shown as 0.500 without its point.
  await device.answer(`500${ENTER}`, confirm('0500*QUEIJO PRATO'))
  await device.answer(ESCAPE, PRODUCT)
  await device.answer(ESCAPE, COMANDA)
})

test('an item reaches its comanda once, with waiter and table, also when the answer is lost', async () => {
  const { connect, portal, fill } = await openFloor({ askUserSeller: true, activePlaceControl: true })
  await db.user.add({ iduser: 'waiter', identificator: '12', name: 'Beto', active: 1 } as UserRecord)
  // The counter's open sale has a seller of its own, who must not appear on the line posted below.
  await fill({ userSeller: { iduser: 'counter', name: 'Caio' } as UserRecord })
  const device = await connect()
  await device.see('Informe o vendedor:')
  await device.answer(`13${ENTER}`, 'Vendedor não encontrado!')
  await device.answer(ENTER, 'Informe o vendedor:')
  await device.answer(`12${ENTER}`, COMANDA)
  await device.answer(`70${ENTER}`, 'Informe a mesa:')
  // Escape at the table starts over from the seller, not from the comanda.
  await device.answer(ESCAPE, 'Informe o vendedor:')
  await device.answer(`12${ENTER}`, COMANDA)
  await device.answer(`70${ENTER}`, 'Informe a mesa:')
  await device.answer(`3${ENTER}`, PRODUCT)

  await portal.script({ path: INSERT, times: 1, status: 400, message: 'Comanda bloqueada pelo gerente' })
  await device.answer(`101${ENTER}`, confirm('REFRIGERANTE LATA'))
  // The message is cut to 20 characters. The comanda stays chosen, so the next prompt asks for a
  // product.
  await device.answer(ENTER, 'Houve uma falha:\nComanda bloqueada pe')
  await device.answer(ENTER, PRODUCT)

  await portal.script({ path: INSERT, times: 1, lose: true })
  await device.answer(`2*101${ENTER}`, confirm('2*REFRIGERANTE LATA'))
  await device.answer(ENTER, 'Produto confirmado!')
  const products = [{ quantity: 2, price: 4.5, entry_method: 'typed', iduserseller: null }]
  const preSales = (await portal.records('presale')).filter(({ identificator }) => identificator === '70')
  // toMatchObject compares array lengths, so a second pre-sale or a second line would fail the
  // test.
  expect(preSales).toMatchObject([{ iduserseller: 'waiter', place: '3', products }])
})

test('the scale of a device is set up before the first prompt, and 2.000 is two kilograms', async () => {
  const device = await (await openFloor({ microTerminalBalanceActive: true })).openComanda()
  // Start, clear, enable the port, configure it; 80 is the low byte of 9600, the default baud
  // rate.
  expect(device.frames.slice(0, 4)).toEqual([
    '03 00 00 00',
    '27 00 00 00',
    '39 00 01 00 01',
    '41 00 05 00 80 08 00 01 00',
  ])
  await device.answer(`45${ENTER}`, 'Coloque na balança.')
  await device.answer(ESCAPE, PRODUCT)
  await device.answer(`45${ENTER}`, 'Coloque na balança.')
  // Enter doesn't end the weighing and 0.000 is not noted; 2.000 is then sampled until it counts
  // as stable.
  device.type(ENTER)
  device.sendWeight('0.000')
  device.sendWeight('2.000')
  await device.see(confirm('2000*QUEIJO PRATO'))
})

test('a device that acknowledges nothing gets its prompt all the same', async () => {
  const device = await (await openFloor()).connect({ acknowledges: false })
  // Start and clear each run into their limit of 3 seconds, so the first prompt takes about 6.
  await device.see(COMANDA)
  await device.answer(`7${ENTER}`, PRODUCT)
})

test('unknown frames and a stopped server end no connection', async () => {
  const { openComanda, stop } = await openFloor()
  const device = await openComanda()
  stop()
  // An unknown command with two bytes of data, then a key frame without a key: both are cut off
  // whole and dropped.
  device.sendBytes('\x63\0\x02\0ab\x1d\0\0\0')
  await device.answer(`101${ENTER}`, confirm('REFRIGERANTE LATA'))
})
