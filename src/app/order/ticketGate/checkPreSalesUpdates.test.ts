// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { closePaidPreSales } from '@/order/presale/closePaidPreSales'
import { cancelSelectedPreSale } from '@/order/presale/deletePreSale'
import { openRestaurant } from '@/order/presale/preSaleFixture'
import { savePreSale } from '@/order/presale/savePreSale'
import { stubShell } from '../../../../standins/shell/stubShell'
import { checkPreSalesUpdates } from './checkPreSalesUpdates'
import { createLiberationFile } from './ticketGateFiles'

/**
 * The hook runs before a file is recorded, so a test can throw from it to make the writing of one
 * file fail and leave no entry.
 */
async function openGate(whileWriting: (name: string) => void = () => {}) {
  const restaurant = await openRestaurant({
    settings: { presale: { ticketGateModel: 'henry', ticketGateDirName: '/gate' } },
  })
  const files: Record<string, string | undefined> = {}
  stubShell(async (channel, file: { name: string; text: string }) => {
    if (channel !== 'write_ticket_gate_file') return null
    whileWriting(file.name)
    // Keeps just the event letter of the text under the file's name; a later write for the same
    // number replaces it, so the record shows the last state.
    files[file.name] = /EVENTO="(.)"/.exec(file.text)?.[1]
  })
  return { ...restaurant, files }
}

test('a comanda that was paid or deleted here lets its guest out, and the next poll holds him no more', async () => {
  const { dispatch, open, sale, portal, files } = await openGate()
  await dispatch(checkPreSalesUpdates())
  expect(files).toEqual({ 7: 'C', 12: 'C', 15: 'C', 21: 'L' })
  await open('7')
  await dispatch(cancelSelectedPreSale())
  await open('12')
  await open('15')
  // Both deletions fail at the Portal, yet the guests of 12 and 15 must still be let out.
  await portal.script({ path: '/presale/delete', times: 2, status: 500 })
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  // Marks the comanda as not yet handled by the gate, so the next poll has reason to take it up
  // again; its file must stay at L and not return to C.
  await portal.records('presale', [{ idpresale: 'comanda-12', ticketgateupdated: false }])
  await dispatch(checkPreSalesUpdates())
  await expect.poll(() => files).toEqual({ 7: 'L', 12: 'L', 15: 'L', 21: 'L' })
})

test('a delivery order does not open the gate for the comanda with its number', async () => {
  const { dispatch, files } = await openGate()
  // The number equals that of comanda 12, so only the presale type tells the two apart.
  await dispatch(createLiberationFile({ idpresale: 'order', identificator: '12', presaletype: 'delivery' }))
  expect(files).toEqual({})
})

test('the poll does not spoil the save of the comanda on screen, nor stop at a name that is no file', async () => {
  const { dispatch, open, dialog, files, onPortal } = await openGate(name => {
    // Fails for the first name alone, which shows whether the poll goes on to 12, 15 and 21.
    if (name === '7') throw new Error('Nome de arquivo inválido: 7')
  })
  await open('12')
  await dispatch(checkPreSalesUpdates())
  await dispatch(savePreSale())
  // No dialog means that the save of comanda 12 met no conflict after the poll. Number 7 has no
  // file but is still marked as updated at the Portal.
  expect([dialog(), files, (await onPortal('7'))?.ticketgateupdated]).toEqual([
    undefined,
    { 12: 'C', 15: 'C', 21: 'L' },
    true,
  ])
})
