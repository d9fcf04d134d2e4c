// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { closePaidPreSales } from '@/order/presale/closePaidPreSales'
import { cancelSelectedPreSale } from '@/order/presale/deletePreSale'
import { mergePreSales } from '@/order/presale/mergePreSales'
import { openRestaurant } from '@/order/presale/preSaleFixture'
import { savePreSale } from '@/order/presale/savePreSale'
import type { PreSale } from '@/type/SceneSale'
import { stubShell } from '../../../../standins/shell/stubShell'
import { checkPreSalesUpdates } from './checkPreSalesUpdates'
import { createLiberationFile } from './ticketGateFiles'

async function openGate(whileWriting: (name: string) => unknown = () => {}) {
  const restaurant = await openRestaurant({
    settings: { presale: { ticketGateModel: 'henry', ticketGateDirName: '/gate' } },
  })
  const files: Record<string, string | undefined> = {}
  stubShell(async (channel, file: { name: string; text: string }) => {
    if (channel !== 'write_ticket_gate_file') return null
    await whileWriting(file.name)
    files[file.name] = /EVENTO="(.)"/.exec(file.text)?.[1]
  })
  return { ...restaurant, files }
}

test('a guest who pays during the poll, here or at another checkout, is not held', async () => {
  const { dispatch, portal, files } = await openGate(async name => {
    if (name !== '7') return
    void dispatch(createLiberationFile({ idpresale: 'comanda-12', identificator: '12' }))
    await portal.records('presale', [{ idpresale: 'comanda-15', deleted: true }])
  })
  await dispatch(checkPreSalesUpdates())
  expect(files).toEqual({ 7: 'C', 12: 'L', 15: 'L', 21: 'L' })
})

test('the card that a guest had before his comanda got another number opens the gate, unless it is taken', async () => {
  const { dispatch, portal, files, onPortal } = await openGate()
  const seven = await onPortal('7')
  const place = (idpresale: string, identificator: string) =>
    portal.records('presale', [{ ...seven, idpresale, identificator, ticketgateupdated: false }])
  await place('first', '50')
  await place('second', '51')
  await dispatch(checkPreSalesUpdates())
  await place('first', '60')
  await place('second', '61')
  await place('next guest', '51')
  await dispatch(checkPreSalesUpdates())
  expect(files).toMatchObject({ 50: 'L', 51: 'C', 60: 'C', 61: 'C' })
})

test('a guest whose comanda gets another number while he pays is let out with either card', async () => {
  const { dispatch, open, sale, portal, files } = await openGate()
  await open('12')
  await portal.records('presale', [{ idpresale: 'comanda-12', identificator: '30', ticketgateupdated: false }])
  await dispatch(checkPreSalesUpdates())
  expect(files).toMatchObject({ 30: 'C' })
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  await expect.poll(() => files).toMatchObject({ 12: 'L', 30: 'L' })
})

test('a card whose comanda got another number while the terminal was closed opens the gate, too', async () => {
  const { dispatch, files } = await openGate()
  await db.meta.put({ key: 'ticketGateHeld', value: { 'comanda-12': '50', other: '51' } })
  await dispatch(checkPreSalesUpdates())
  expect(files).toMatchObject({ 50: 'L', 12: 'C' })
  expect((await db.meta.get('ticketGateHeld'))?.value).toMatchObject({ 'comanda-12': '12', other: '51' })
})

test('a deletion whose answer was lost lets the guest leave', async () => {
  const { dispatch, open, portal, files } = await openGate()
  await open('12')
  await portal.script({ path: '/presale/delete', lose: true })
  await dispatch(cancelSelectedPreSale())
  expect(files).toEqual({ 12: 'L' })
})

test('a delivery order does not open the gate for the comanda with its number', async () => {
  const { dispatch, files } = await openGate()
  await dispatch(createLiberationFile({ idpresale: 'order', identificator: '12', presaletype: 'delivery' }))
  expect(files).toEqual({})
})

test('the poll does not spoil the save of the comanda on screen, nor stop at a name that is no file', async () => {
  const { dispatch, open, dialog, files, onPortal } = await openGate(name => {
    if (name === '7') throw new Error('Nome de arquivo inválido: 7')
  })
  await open('12')
  await dispatch(checkPreSalesUpdates())
  await dispatch(savePreSale())
  expect([dialog(), files, (await onPortal('7'))?.ticketgateupdated]).toEqual([
    undefined,
    { 12: 'C', 15: 'C', 21: 'L' },
    true,
  ])
})

test('whoever pays a comanda lets out the guests whose comandas were joined to it, but nobody who has their cards now', async () => {
  const { dispatch, open, sale, portal, files, onPortal } = await openGate()
  const list = async () => Promise.all(['7', '12', '15'].map(async number => (await onPortal(number)) as PreSale))
  const [seven, , fifteen] = await list()
  await dispatch(mergePreSales(seven, fifteen))
  const [, twelve, joined] = await list()
  await dispatch(mergePreSales(twelve, joined))
  await open('15')
  await portal.records('presale', [{ ...seven, idpresale: 'next guest' }])
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  await expect.poll(() => files).toEqual({ 12: 'L', 15: 'L' })
})
