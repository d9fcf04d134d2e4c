// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestTerminal } from '@/sync/openTestTerminal'
import type { DocumentRecord } from '@/type/database'
import { encodeData } from '../../../../standins/portal/payload'
import { synchronizeDocumentFiscal } from './synchronizeDocumentFiscal'

const KEY = '35250312345678000195650010000000571000025906'
/**
 * Differs from the key that every test sale holds, so a result carrying it has to be refused.
 */
const OTHER_KEY = '35250312345678000195650010000000581000010000'
const DAY_MS = 86_400_000

/**
 * By default a sale has a key, no protocol and nothing left to send, which makes it one to ask
 * for; `fields` turns it into the other cases.
 */
function sale(iddocument: string, daysAgo: number, fields: Partial<DocumentRecord> = {}) {
  const created = new Date(Date.now() - daysAgo * DAY_MS)
  const numbers = { model: '65', document_series: 1, document_number: 57, sale_key: KEY }
  return { iddocument, created, synchronization: 2, contingency: 0, ...numbers, ...fields } as DocumentRecord
}

test('recent sales without their protocol get it, and are then asked for and read no more', async () => {
  const { portal, db, dispatch } = await openTestTerminal()
  onTestFinished(() => portal.close())
  // One sale for each case: 'antiga' lies outside the 7 days, 'por-enviar' is in contingency and
  // not sent yet, and 'pronta' has both QR code and protocol. Only 'de-hoje' and 'de-ontem' are
  // left to ask for.
  await db.document.bulkAdd([
    sale('antiga', 8),
    sale('de-ontem', 1),
    sale('de-hoje', 0),
    sale('por-enviar', 0, { contingency: 1, synchronization: 1 }),
    sale('pronta', 0, { sale_qrcode: 'qr', sale_protocol: '1' }),
  ])
  const result = { fiscalqrcode: 'qr', fiscalprotocol: '135', fiscalstatus: 'authorized' }
  const data = encodeData([
    { reference: 'de-hoje', fiscalkey: KEY, ...result },
    { reference: 'de-ontem', fiscalkey: OTHER_KEY, ...result },
  ])
  await portal.script({ path: '/synchronize/documentfiscal', times: 3, body: { data } })
  await dispatch(synchronizeDocumentFiscal())
  expect(await db.document.get('de-hoje')).toMatchObject({ sale_protocol: '135', fiscal_status: 'authorized' })
  expect(await db.document.get('de-ontem')).not.toHaveProperty('sale_protocol')

  // The second run reads 'de-hoje' with its new protocol and remembers it as complete. That is why
  // the spy is set only for the third.
  await dispatch(synchronizeDocumentFiscal())
  const reading = vi.spyOn(db.document, 'bulkGet')
  await dispatch(synchronizeDocumentFiscal())
  // 'por-enviar' is read each time but not asked for; 'de-ontem' keeps being asked for because its
  // result was refused.
  expect(reading.mock.calls.map(([ids]) => ids)).toEqual([['por-enviar', 'de-ontem']])
  const calls = await portal.calls('/synchronize/documentfiscal')
  expect(calls.map(({ fields }) => fields.references)).toEqual([['de-hoje', 'de-ontem'], ['de-ontem'], ['de-ontem']])
})
