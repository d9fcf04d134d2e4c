/*
 * Pins down when two incomplete records count as one charge.
 */
import { expect, test } from 'vitest'
import { type CardCharge, isSameCharge } from './CardCharge'

const CARD = {
  tefmodel: 'sitef',
  card_nsu: '000000041',
  card_authorization_code: 'A1',
  card_receipt_date: '01/02/2026',
}
const PIX = { tefmodel: 'sitef', card_nsu: null }

// In the first case the padded number matches after trimming, and absent fields do not count
// against it. In the last, both numbers are empty but only one side has a `tefmodel`.
test.each<{ name: string; one: CardCharge; other: CardCharge; isSame: boolean }>([
  { name: 'whose record lost its authorization', one: CARD, other: { card_nsu: ' 000000041' }, isSame: true },
  { name: 'of another client', one: CARD, other: { ...CARD, tefmodel: 'paygo' }, isSame: false },
  { name: 'of another day', one: CARD, other: { ...CARD, card_receipt_date: '02/02/2026' }, isSame: false },
  { name: 'that is a Pix without number', one: PIX, other: { ...PIX, card_nsu: '' }, isSame: true },
  { name: 'that is the cash beside a Pix', one: PIX, other: {}, isSame: false },
])('a charge is known again: one $name', ({ one, other, isSame }) => {
  // Checked in both orders, since either record may lack fields.
  expect([isSameCharge(one, other), isSameCharge(other, one)]).toEqual([isSame, isSame])
})
