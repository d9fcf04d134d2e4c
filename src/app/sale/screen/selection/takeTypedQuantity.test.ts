// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { takeTypedQuantity } from './takeTypedQuantity'

// A name behind the star keeps its text and still gives the quantity; a whole code gives none and
// is emptied.
test.each([
  { typed: '3*', quantity: 3, left: '' },
  { typed: '1,5 *', quantity: 1.5, left: '' },
  { typed: '3*bolo', quantity: 3, left: '3*bolo' },
  { typed: '3*101', quantity: null, left: '' },
  { typed: 'bolo 2', quantity: null, left: 'bolo 2' },
])('"$typed" before a touch sells $quantity', ({ typed, quantity, left }) => {
  const field = Object.assign(document.createElement('input'), { value: typed })
  // The array is filled from left to right, so the value is read after the call.
  expect([takeTypedQuantity(field), field.value]).toEqual([quantity, left])
})
