import { expect, onTestFinished, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { openTestSale } from '@/sale/engine/openTestSale'
import { findFreePort } from '../../../../../standins/findFreePort'
import { startPrinter } from '../../../../../standins/printer'
import { startScale } from '../../../../../standins/scale'
import { startShell } from '../../../../../standins/shell/startShell'
import { IDLE_STATION, WeighingStation } from './WeighingStation'

/**
 * Readings and print attempts run in real time, so each poll may wait up to 20 seconds.
 */
const PATIENCE = { timeout: 20_000 }

test('the ticket has the price of its moment, and outlasts a printer that fails', async () => {
  const [shell, scale, printer] = [startShell(), startScale(), await startPrinter()]
  const layout = { codeQuantityStart: null, codeQuantityLength: null, codeTotalStart: 8, codeTotalLength: 5 }
  const counter = await openTestSale({
    settings: {
      balance: { active: true, port: scale.path, selfServiceProductCode: '0800', ...layout },
      printer: { active: true, model: 'escpos', connection: 'network', address: `127.0.0.1:${await findFreePort()}` },
    },
    records: {
      product: [{ idproduct: 'meal', name: 'Refeição', unit: 'KG', weight_balance: 1, price: 50 }],
    },
  })
  let shown = IDLE_STATION
  const openStation = () =>
    new WeighingStation(counter, state => {
      // Keeps the latest reported state, in the place of the screen's setter.
      shown = state
    })
  const station = openStation()
  onTestFinished(async () => {
    station.stop()
    shell.close()
    scale.close()
    await printer.close()
  })
  // On the first start the catalogue is still arriving.
  await openStation().start()
  // The setting says 0800, yet the message and the code stored next are 800: the leading zero does
  // not count.
  expect(shown.setupError).toContain('800 não encontrado')
  await db.productcode.add({ idproductcode: '1', idproduct: 'meal', codetype: 'plu', code: '800' })
  await station.start()
  expect(shown.setupError).toBeNull()
  // The offer is set after the station has started, so the ticket proves that the price is read
  // later: 0.5 kg at 40 makes 2000 cents, where 50 would make 2500.
  await db.product.update('meal', { offer_price: 40 })
  scale.put(500)
  await expect.poll(() => shown.weighing.phase, PATIENCE).toBe('error')
  expect(shown.ticket).toMatchObject({ totalCents: 2000 })

  await counter.dispatch(saveSettings({ printer: { address: printer.address } }))
  station.reprint()
  // A second touch right after the first must not print twice; the job count below checks it.
  station.reprint()
  await expect.poll(() => shown.weighing.phase, PATIENCE).toBe('printed')
  // The plate stays for two more readings, each with another weight.
  for (const grams of [510, 511]) {
    // Each weight differs from the one before, so the poll can tell that a new reading has
    // arrived.
    scale.put(grams)
    await expect.poll(() => shown.grossGrams, PATIENCE).toBe(grams)
  }
  // The next plate gets no ticket at all: neither its own nor that of the last one.
  await db.product.update('meal', { price: 0, offer_price: 0 })
  // The 0 g reading marks the plate as lifted, so 700 g counts as the next one. With both prices
  // at 0 it ends in an error.
  for (const grams of [0, 700]) {
    scale.put(grams)
    await expect.poll(() => shown.grossGrams, PATIENCE).toBe(grams)
  }
  await expect.poll(() => shown.weighing.phase, PATIENCE).toBe('error')
  // With no ticket to repeat, the touch changes nothing, and the earlier plate's ticket does not
  // come back.
  station.reprint()
  expect([shown.weighing.phase, shown.ticket]).toEqual(['error', null])
  const jobs = await printer.jobs()
  expect(jobs).toHaveLength(1)
  // The paper still says 0,500 kg and R$ 20,00, although the printer was reached only after the
  // failure.
  expect(jobs[0]?.lines.join('\n')).toMatch(/TICKET DE PESAGEM[\s\S]*0,500 kg\nPre.o do kg: R\$ 40,00[\s\S]*R\$ 20,00/)
})
