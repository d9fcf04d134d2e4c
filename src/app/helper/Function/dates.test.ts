/*
 * Checks the date helpers on fixed texts, without any mock of clock or zone.
 */
import { expect, test } from 'vitest'
import { dateIsoToBr, dateLibrary, isIsoDate, parseCloudDate } from './dates'

test('dates change between paper and records', () => {
  expect([dateIsoToBr('2025-03-10'), dateIsoToBr('hoje')]).toEqual(['10/03/2025', 'hoje'])
})

test('only days of the calendar are dates', () => {
  // The pattern refuses 2025-3-1 and the empty text; 2025-02-29 has the right shape and fails
  // because no date gives that same text back.
  expect(['2024-02-29', '2025-02-29', '2025-13-01', '2025-3-1', ''].map(isIsoDate)).toEqual([
    true,
    ...[false, false, false, false],
  ])
})

test.each([
  ['2025-03-10 12:00:00', '2025-03-10T12:00:00.000Z'],
  ['2025-03-10T12:00:00-03:00', '2025-03-10T15:00:00.000Z'],
  ['amanhã', undefined],
  ['', undefined],
])("the Portal's time %s is %s", (text, time) => {
  expect(parseCloudDate(text)?.toISOString()).toBe(time)
})

test('people read dates in Portuguese and local time', () => {
  // 01:30 UTC is 22:30 of the day before only at UTC-3, so the test needs a machine in that zone.
  expect(dateLibrary('2025-03-11T01:30:00Z').format('dddd, D [de] MMMM HH:mm')).toBe('segunda-feira, 10 de março 22:30')
})
