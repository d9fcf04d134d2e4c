// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { startRecord } from '@/core/shell'
import { storage } from '@/core/storage'
import { createAppStore } from '@/core/store'
import { db } from '@/helper/Database/database'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { confirmPaymentValue } from '@/payment/entry/confirmPaymentValue'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { cancelFinishedDocument } from '@/sale/engine/cancellation/cancelFinishedDocument'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { getSaleCommandsEnd } from '@/sale/engine/state/runSaleCommand'
import { createSaleMiddleware } from '@/sale/engine/state/saleMiddleware'
import { runWithSiTefSaleLock } from '@/tef/siTef/siTefLock'
import type { SettingsPatch } from '@/type/HelperSettings'
import { startCardTerminal } from '../../../../standins/card'
import { checkTefOnArrival } from './checkTefOnArrival'
import { restoreSavedSale } from './restoreSavedSale'

const MOST_WRITES = 24
/**
 * Taken once, when the module loads. plugIn replaces the method for each case and does not put it
 * back, so reading it there would wrap one replacement in another.
 */
const { transaction: beginTransaction } = IDBDatabase.prototype

/** Once the power has gone, nothing outside answers, and the disk keeps what it holds. */
function plugIn() {
  const { shell } = globalThis
  if (!shell) throw new Error('O teste não tem um shell.')
  const { request } = shell
  let writesLeft = Number.POSITIVE_INFINITY
  let disk: [string, string][] | null = null
  // Counts down before each write. After cutAfter(2), two writes pass at 1 and 0; the third brings
  // -1, which copies the storage, turns the portal address to a port where nobody should answer,
  // and throws. From then on the copy itself marks the cut, and each further call throws.
  const reachDisk = () => {
    writesLeft -= 1
    if (writesLeft < 0 && !disk) {
      disk = storage.keys().map(key => [key, storage.getItem(key) ?? ''])
      startRecord.portalAddress = 'http://127.0.0.1:1'
    }
    if (disk) throw new Error('Sem energia.')
  }
  shell.request = async (name, data) => {
    // With the power on, only a flush counts as a write among the shell's requests; after the cut
    // every request fails.
    if (name === 'flush_storage_data' || disk) reachDisk()
    return request(name, data)
  }
  // Each opened database keeps the one that it finds.
  IDBDatabase.prototype.transaction = function (...use) {
    // Transactions for reading are neither counted nor refused, even after the cut.
    if (use[1] === 'readwrite') reachDisk()
    return beginTransaction.apply(this, use)
  }
  return {
    cutAfter(writes: number) {
      writesLeft = writes
    },
    /** Answers whether the power had gone. */
    comeBack(portalAddress: string): boolean {
      const kept = disk
      disk = null
      writesLeft = Number.POSITIVE_INFINITY
      startRecord.portalAddress = portalAddress
      if (!kept) return false
      // The sale's code may go on changing storage after the cut, so that is thrown away and the
      // copy put back. The database needs no such step, as no readwrite transaction could begin in
      // the meantime.
      storage.clear()
      for (const [key, value] of kept) storage.setItem(key, value)
      return true
    },
  }
}

/** Sells by card and cancels the sale, with a power cut after so many writes. Answers what the next start makes of it. */
async function sellThroughCut(model: string, writes: number) {
  const card = await startCardTerminal()
  const power = plugIn()
  const method = { idpaymentmethod: 'debit', active: 1, name: 'Débito', type: 'debit-card', tefmodel: model } as const
  const settings: SettingsPatch = {
    store: { stateCode: '35', cnpj: '11.222.333/0001-81' },
    fiscal: { active: true, documentSeries65: 1, nextDocumentNumber65: 1 },
    printer: { active: false },
    tef: { ...card.settings(model), cancelPaymentOnCancelSale: true },
  }
  const { dispatch, fill, portal } = await openTestSale({
    settings,
    records: { product: [{ idproduct: 'rice', name: 'Arroz', active: 1 }], paymentmethod: [method] },
  })
  await fill({ productList: [makeLine()], paymentMethodList: [method] })

  // Counting begins once the sale is set up, so 0 writes cuts at the first write of the payment
  // and not somewhere in the preparation.
  power.cutAfter(writes)
  const work = async () => {
    await dispatch(selectPaymentMethod(0))
    await dispatch(confirmPaymentValue())
    const [document] = await db.document.toArray()
    if (document) await dispatch(cancelFinishedDocument(document, null))
  }
  // A cut surfaces as an error somewhere in this work. It is swallowed, because the case is judged
  // by what the next start finds.
  await work().catch(() => {})
  const isCut = power.comeBack(portal.url)

  // A second store plays the restarted program: it shares no state with the first and has to
  // rebuild the sale from storage and database.
  const { dispatch: start, getState } = createAppStore([createSaleMiddleware()])
  await runWithSiTefSaleLock(async () => {}, 'end') // as a new start finds the lock
  await start(saveSettings(settings))
  start(restoreSavedSale())
  await start(checkTefOnArrival())
  // A command may queue another while it runs, so the end is asked for again until there is none
  // left to wait for.
  for (let end = getSaleCommandsEnd(getState); end; end = getSaleCommandsEnd(getState)) await end

  // The terminal's ledger tells what really happened to the card; an entry beyond the first makes
  // isOnce false.
  const [charge, ...others] = card.ledger()
  await card.close()
  const questions = getState().HelperDialog.dialogs.map(({ title, text }) => `${title} ${text}`)
  const active = await db.document.where({ status: 'active' }).toArray()
  // Either trace is enough: a payment back in the restored sale, or an active document that
  // already has its number.
  const isPaid = getState().SceneSale.paymentList.length > 0 || active.some(({ document_number }) => document_number)
  const isAsked = questions.some(text => text.match(/NSU:? (\w+)/)?.[1] === charge?.nsu)
  const outcome = isAsked
    ? 'asked about'
    : `${charge?.state === 'confirmed' ? 'charged' : 'not charged'}, ${isPaid ? 'paid' : 'not paid'}`
  return { isCut, outcome, isOnce: others.length === 0 && active.length <= 1 }
}

/**
 * Counts from 0 to 24 for two models make 50 cases, so the cut moves forward by one write at a
 * time.
 */
const CUTS = ['sitef', 'paygo'].flatMap(model =>
  Array.from({ length: MOST_WRITES + 1 }, (_, writes) => ({ model, writes })),
)
test.each(CUTS)('$model: a power cut after $writes writes to the disk costs nobody a card', async cut => {
  const { isCut, outcome, isOnce } = await sellThroughCut(cut.model, cut.writes)
  // What must not come out is "charged, not paid" or "not charged, paid": card and sale
  // disagreeing while nobody is asked about it.
  expect(outcome).toBeOneOf(['asked about', 'charged, paid', 'not charged, not paid'])
  expect(isOnce).toBe(true)
  // The whole sale and its cancellation fit in.
  if (cut.writes === MOST_WRITES) expect(isCut).toBe(false)
})
