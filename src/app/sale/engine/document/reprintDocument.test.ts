// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { DocumentRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { stubShell } from '../../../../../standins/shell/stubShell'
import { reprintDocument } from './reprintDocument'

beforeEach(() => window.history.pushState(null, '', '/Sale'))

const PRINTER: SettingsPatch['printer'] = { active: true, model: 'escpos', connection: 'network', address: '10.0.0.9' }
/**
 * The field printed lists the print channels in the order in which they are called, and audited is
 * the number of records left behind. A case without a status must end waiting for a product.
 */
const CASES: {
  name: string
  document: Partial<DocumentRecord>
  settings?: SettingsPatch
  printed: string[]
  audited: number
  status?: is.SaleStatus
}[] = [
  { name: 'a sale is printed again, on record', document: {}, printed: ['print_raw'], audited: 1 },
  {
    name: 'a budget needs no record',
    document: { operation: 'budget' },
    settings: { budget: { printViasNumber: 1 } },
    printed: ['print_raw'],
    audited: 0,
  },
  {
    name: 'nor paper where the shop prints none',
    document: { operation: 'budget' },
    settings: { budget: { printViasNumber: 0 } },
    printed: [],
    audited: 0,
  },
  {
    name: 'an NF-e is also shown, from where it can be sent',
    document: { model: '55', sale_xml: '<infNFe/>' },
    settings: { fiscal: { printDanfe55: true } },
    printed: ['print_page'],
    audited: 1,
    status: is.STATUS_WAITING_SCREEN_PRINTER,
  },
]
for (const { name, document, settings, printed, audited, status = is.STATUS_WAITING_PRODUCT } of CASES) {
  test(name, async () => {
    const asked: string[] = []
    // Channels without the print_ prefix resolve as well but are not noted, so other requests to
    // the shell leave the expected list alone.
    const request = async (channel: string) => void (channel.startsWith('print_') && asked.push(channel))
    stubShell(request)
    // The fields of the case come last, so that they can turn this plain sale into a budget or an
    // NF-e.
    const stored = { iddocument: 'd', created: new Date(), operation: 'sale', status: 'active', ...document }
    const { dispatch, sale, fill } = await openTestSale({
      settings: { ...settings, printer: PRINTER },
      records: { document: [stored as DocumentRecord] },
    })
    // The user has to be in the state before the reprint, which reads him for the record and then
    // sets him to null.
    await fill({
      saleStatus: is.STATUS_SEARCHING_DOCUMENT_REPRINT,
      documentReprintPermissionUser: { iduser: 'sup', name: 'Sueli' },
    })
    await dispatch(reprintDocument(stored as DocumentRecord))
    // Order and number count here: the NF-e expects a single print_page and no print_raw.
    expect(asked).toEqual(printed)
    expect(sale()).toMatchObject({ saleStatus: status, documentReprintPermissionUser: null })
    const records = await db.suspiciousaction.toArray()
    expect(records).toHaveLength(audited)
    // With no records this loop checks nothing, so the length above is what proves that a budget
    // leaves none.
    for (const { details } of records) expect(JSON.parse(details)).toMatchObject({ iduserpermission: 'sup' })
  })
}
