import { sleep } from '@/helper/Function/sleep'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { SaleProduct } from '@/type/SaleProduct'

/** For all attempts together: a time-out given to the client would end its repetitions. */
const INSERT_LIMIT_MS = 60_000

/** A presale as a waiter names it; the Portal opens it when there is none yet. */
export interface PreSaleAddress {
  identificator: string
  place: string | null
  iduserseller: string | null
}

/**
 * Adds a line to a presale on the Portal, or throws. The client repeats the call after a lost answer; the Portal knows
 * the line by its `internal_uuid` and adds it once.
 */
export async function postPreSaleProduct(address: PreSaleAddress, line: SaleProduct): Promise<void> {
  const call = server.post('/presale/product/insert', { ...address, productdata: JSON.stringify(line) })
  const answer = await Promise.race([call, sleep(INSERT_LIMIT_MS)])
  if (!answer) throw new Error('Portal sem resposta.')
  requireAnswer(answer)
}
