/*
 * Calls update commands straight from their table and compares the settings or records they leave
 * behind. Storage and database are emptied before each test, and the tests then create their own
 * store, so no result leans on an earlier one.
 */
import { beforeEach, expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { createAppStore } from '@/core/store'
import { db } from '@/helper/Database/database'
import { dropDatabase, openDatabase } from '@/helper/Database/openDatabase'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import type { DocumentRecord, ProductCodeRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import { UPDATE_COMMANDS } from './updateCommands'

beforeEach(async () => {
  storage.clear()
  await dropDatabase()
  await openDatabase()
})

test('a new terminal runs the seventeen commands on an empty database', async () => {
  const { dispatch, getState } = createAppStore()
  const { lastUpdateCommand } = getState().HelperSettings.system
  // The table has eighteen keys, so a fresh store has to start at 20240002 or just above it for
  // seventeen to remain. A new command raises the expected count. Integer keys are listed in
  // ascending order, which makes the loop below run them in sequence.
  const pending = Object.keys(UPDATE_COMMANDS).filter(key => Number(key) > lastUpdateCommand)
  expect(pending).toHaveLength(17)
  for (const key of pending) await UPDATE_COMMANDS[Number(key)](dispatch, getState)
  expect(getState().HelperSettings.general.validadeCustomerCpfCnpj).toBe(true)
})

/**
 * The default series is (terminal number + 100) % 1000: 7 gives 107, and 950 gives 1050 and so 50.
 * A null number parses to NaN, which is no valid series, and the command returns without saving. A
 * series already held as the text '1' stays text, because only missing values are written.
 */
const NUMBERINGS: { name: string; before: SettingsPatch; after: object }[] = [
  {
    name: 'terminal 7 without series gets 107',
    before: { general: { terminalNumber: '7' } },
    after: { documentSeries55: 107, nextDocumentNumber55: 1, documentSeries65: 107, nextDocumentNumber65: 1 },
  },
  { name: 'terminal 950 gets 50', before: { general: { terminalNumber: 950 } }, after: { documentSeries65: 50 } },
  {
    name: 'an older numbering of the same series goes on',
    before: {
      general: { terminalNumber: 1 },
      fiscal: { documentSeries65: '1' },
      nfce: { invoiceSeries: 1, nextInvoiceNumber: 345 },
    },
    after: { documentSeries65: '1', nextDocumentNumber65: 345 },
  },
  {
    name: 'an older numbering of another series does not',
    before: {
      general: { terminalNumber: 1 },
      fiscal: { documentSeries65: '1' },
      nfce: { invoiceSeries: 2, nextInvoiceNumber: 345 },
    },
    after: { documentSeries65: '1', nextDocumentNumber65: 1 },
  },
  {
    name: 'a terminal without a number is left alone',
    before: { general: { terminalNumber: null } },
    after: { documentSeries65: null, nextDocumentNumber65: null },
  },
]
for (const { name, before, after } of NUMBERINGS) {
  test(name, async () => {
    const { dispatch, getState } = createAppStore()
    await dispatch(saveSettings(before))
    await UPDATE_COMMANDS[20260010](dispatch, getState)
    // Compares just the fields named in the case; the other fiscal settings may hold anything.
    expect(getState().HelperSettings.fiscal).toMatchObject(after)
  })
}

test('codes are compared as text: long ones keep their last digits', async () => {
  // Each code stands beside its expected normalized form. The twenty-digit one is beyond what a
  // number holds exactly, so a conversion through Number would change its last digits.
  const codes = { '0045': '45', '000': '0', '12345678901234567891': '12345678901234567891', 'ABC-1': 'NaN', '7-B': '7' }
  await db.productcode.bulkAdd(Object.keys(codes).map(code => ({ idproductcode: code, code }) as ProductCodeRecord))
  const { dispatch, getState } = createAppStore()
  await UPDATE_COMMANDS[20260003](dispatch, getState)
  const stored = await db.productcode.toArray()
  expect(Object.fromEntries(stored.map(({ code, normalizedcode }) => [code, normalizedcode]))).toEqual(codes)
})

test('a creation time held as text becomes a date', async () => {
  // The command finds texts by their prefix '20', which this one has.
  await db.document.add({ iddocument: 'A', created: '2023-05-01T10:00:00.000Z' as unknown as Date } as DocumentRecord)
  const { dispatch, getState } = createAppStore()
  await UPDATE_COMMANDS[20260005](dispatch, getState)
  expect((await db.document.get('A'))?.created).toEqual(new Date('2023-05-01T10:00:00.000Z'))
})
