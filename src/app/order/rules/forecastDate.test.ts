/*
 * Takes each stored forecast through the split and then the join, so one row checks both the two
 * fields and the text that is kept.
 */
import { expect, test } from 'vitest'
import { joinForecastDate, splitForecastDate } from './forecastDate'

const CASES = [
  { stored: '2025-03-07T18:30', date: '2025-03-07', time: '18:30', kept: '2025-03-07 18:30:00' },
  { stored: '2024-05-10 00:00:00', date: '2024-05-10', time: '', kept: '2024-05-10 00:00:00' },
  { stored: '2025-03-07', date: '2025-03-07', time: '', kept: '2025-03-07 00:00:00' },
  { stored: '07/03/2025', date: '', time: '', kept: '' },
]
for (const { stored, date, time, kept } of CASES) {
  test(`a forecast "${stored}" is kept as "${kept}"`, () => {
    expect(splitForecastDate(stored)).toEqual({ date, time })
    expect(joinForecastDate(date, time)).toBe(kept)
  })
}

// "8h" does not match two digits, a colon and two digits, so the day survives with midnight.
test('a time that is none counts as none', () => {
  expect(joinForecastDate('2025-03-07', '8h')).toBe('2025-03-07 00:00:00')
})
