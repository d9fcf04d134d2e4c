import { db } from '@/helper/Database'
import type { HelperSettings } from '@/type/HelperSettings'

const LENGTH = 8
const SEQUENCE_LENGTH = 5

/**
 * The next number of a document that the tax authority does not number, each operation in a series of its own. The last
 * one is remembered beside the documents: old ones are cleaned away, and two vouchers must never share a number.
 */
export async function nextNonFiscalNumber(
  operation: string,
  { general }: Pick<HelperSettings, 'general'>,
): Promise<string> {
  const key = `lastNonFiscalNumber:${operation}`
  return db.transaction('rw', db.document, db.meta, async () => {
    const remembered = Number((await db.meta.get(key))?.value) || 0
    let highest = remembered
    await db.document.where({ operation }).each(({ document_number }) => {
      // A number in text of eight characters is one of these; the others were given by the tax authority.
      if (typeof document_number === 'string' && document_number.length === LENGTH) {
        highest = Math.max(highest, Number.parseInt(document_number, 10) || 0)
      }
    })
    const next = highest + 1
    const first = Number(
      `${Number.parseInt(String(general.terminalNumber), 10) || ''}${String(next).padStart(SEQUENCE_LENGTH, '0')}`,
    )
    const number = next < 100 ? first : next
    await db.meta.put({ key, value: number })
    return String(number).padStart(LENGTH, '0')
  })
}
