// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { createScanDetector } from '@/core/keyboard/scanDetector'
import { valueGetterHide, valueGetterShow } from '@/core/valueGetter/valueGetter'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { enqueueScan } from '@/sale/item/enqueueScan'
import { enterCode } from '@/sale/item/enterCode'
import { isRepeatedScan, isScanQueueBusy } from '@/sale/item/scanQueue'
import * as is from '@/type/sale'
import { openKeyboard } from './keyboardFixture'

/**
 * The tests do not await enqueueScan; they poll until no reading waits or is being added.
 */
const idle = () => expect.poll(isScanQueueBusy).toBe(false)

test('only the rhythm of the keys tells a scanner from a hand', () => {
  // Types the value into a fresh detector. The gap at an index comes before the key at that index
  // and the last gap repeats, so [5] with six keys ends at 1000 + 6 x 5 = 1030.
  const hear = (gaps: readonly number[], value: string) => {
    const detector = createScanDetector({ interKeyMs: 60, minLength: 6, maxEnterGapMs: 150 })
    let time = 1000
    for (const [index, key] of [...value].entries()) {
      time += gaps[Math.min(index, gaps.length - 1)] ?? 0
      detector.onKeyDown({ key }, time)
    }
    return { detector, time }
  }
  // The rows stand on both sides of each limit: 59 ms between keys is a scanner and 60 is not, 150
  // ms before Enter is and 151 is not, six characters are enough and five are not.
  const CASES = [
    { gaps: [5], value: '789600', enterAfter: 5, scanned: true },
    { gaps: [59], value: '789600', enterAfter: 150, scanned: true },
    { gaps: [60], value: '789600', enterAfter: 5, scanned: false },
    { gaps: [5], value: '789600', enterAfter: 151, scanned: false },
    { gaps: [5], value: '78960', enterAfter: 5, scanned: false },
  ]
  for (const { gaps, value, enterAfter, scanned } of CASES) {
    const { detector, time } = hear(gaps, value)
    expect([gaps, value, enterAfter, detector.isScanned(value, time + enterAfter)]).toEqual([
      gaps,
      value,
      enterAfter,
      scanned,
    ])
  }

  // The value asked about must be all that was keyed: seven keys do not vouch for their first six.
  // A Backspace spoils the scan even at a scanner's pace.
  const { detector, time } = hear([5], '7896001')
  expect(detector.isScanned('789600', time)).toBe(false)
  detector.onKeyDown({ key: 'Backspace' }, time + 5)
  expect(detector.isScanned('7896001', time + 5)).toBe(false)
})

test('a clock that is set back makes no double read of the next unit', () => {
  const [now, anHourAgo] = [Date.now(), Date.now() - 3_600_000]
  const read = (time: number) => isRepeatedScan('101', 500, time)
  expect([now, now + 500, anHourAgo, anHourAgo + 100].map(read)).toEqual([false, true, false, true])
})

test('two units of a product are two, though both waited for the sale', async () => {
  const { dispatch, lines } = await openKeyboard()
  const now = Date.now()
  // The readings are 600 and 100 ms apart by readAt, though all three are dispatched at once. The
  // first two become lines and the third counts as a repeat, so the time of reading must decide,
  // not the time of entering.
  for (const readAt of [now - 900, now - 300, now - 200]) {
    dispatch(enterCode('101', { entrySource: 'scanner', readAt }))
  }
  await idle()
  expect(lines()).toEqual(['1 x 4.5 REFRIGERANTE LATA', '1 x 4.5 REFRIGERANTE LATA'])
})

test('readings enter one after the other, in the order of the scanner', async () => {
  const { dispatch, lines } = await openKeyboard()
  // All four calls are made before the first product is in, so the order of the lines is the
  // queue's work. 101 comes twice and gives two lines, because enqueueScan itself does not look
  // for repeats.
  for (const code of ['103', '101', '107', '101']) dispatch(enqueueScan(code))
  await idle()
  expect(lines()).toEqual([
    '1 x 10 ARROZ 5KG',
    '1 x 4.5 REFRIGERANTE LATA',
    '1 x 12 HAMBURGUER',
    '1 x 4.5 REFRIGERANTE LATA',
  ])
})

test('what is still waiting when the sale ends enters no other sale', async () => {
  const { dispatch, lines } = await openKeyboard()
  dispatch(enqueueScan('103'))
  dispatch(enqueueScan('101'))
  // Neither reading was awaited, so the reset comes before either has become a line.
  await dispatch(resetSaleState())
  await idle()
  expect(lines()).toEqual([])

  // The queue outlives the sale: after a reset it must still take new readings.
  dispatch(enqueueScan('107'))
  await idle()
  expect(lines()).toEqual(['1 x 12 HAMBURGUER'])
})

test('a reading behind a question to the operator is given up, not sold later', async () => {
  const { dispatch, type, lines, sale } = await openKeyboard()
  dispatch(enqueueScan('104'))
  dispatch(enqueueScan('101'))
  await idle()
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT_PRICE)
  // The digits 250 become a price of 2.50 for product 104. No line for 101 may follow, since it
  // was dropped while the price was being asked.
  await type([...'250', 'Enter'])
  await expect.poll(lines).toEqual(['1 x 2.5 DIVERSOS'])
  expect(isScanQueueBusy()).toBe(false)
})

test('a product that the queue gave up is sold when it is read again at once', async () => {
  const { dispatch, lines } = await openKeyboard()
  const now = Date.now()
  const read = (readAt: number) => dispatch(enterCode('101', { entrySource: 'scanner', readAt }))
  dispatch(valueGetterShow({ title: 'CPF' }))
  await read(now)
  dispatch(valueGetterHide())
  // Only 499 ms lie between the two readings, yet this one must be sold: the first was given up
  // behind the open value getter and left no line.
  await read(now + 499)
  expect(lines()).toEqual(['1 x 4.5 REFRIGERANTE LATA'])
})
