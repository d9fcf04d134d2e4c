/*
 * Checks the exact text of the QR code for one state, signed and unsigned, and then the shape of
 * the address for the listed states in both environments.
 */
import { expect, test } from 'vitest'
import { getNfceQrContent } from './getNfceQrContent'

const KEY = '35261211222333000181650010000000011000040969'

/**
 * The cast lets a test pass only the fiscal fields it is about.
 */
const read = (fiscal: object, model = '65', key = KEY) => getNfceQrContent({ fiscal } as never, model, key)

test("the QR code leads to the state's page, and is signed where the store has its code", () => {
  const page = 'https://www.homologacao.nfce.fazenda.sp.gov.br/qrcode?p='
  expect(read({ fiscalEnvironment: 2 })).toBe(`${page}${KEY}|3|2`)
  expect(read({ fiscalEnvironment: '2', cscId: '000001', cscValue: '0123456789' })).toBe(
    `${page}${KEY}|2|2|1|36ED15B82A904D52C1C1DB904E25B456E64A70CB`,
  )
  expect(read({ fiscalEnvironment: 1 })).toBe(`https://www.nfce.fazenda.sp.gov.br/qrcode?p=${KEY}|3|1`)
  expect(read({}, '55')).toBe('')
})

test('every state has its page', () => {
  const states = '11 12 13 14 15 16 17 21 22 23 24 25 26 27 28 29 31 32 33 35 41 42 43 50 51 52 53'.split(' ')
  // Only the state's two digits are exchanged; the key's check digit no longer fits, which
  // getNfceQrContent does not examine.
  const pages = states.flatMap(state =>
    [1, 2].map(fiscalEnvironment => read({ fiscalEnvironment }, '65', state + KEY.slice(2))),
  )
  // Filtering for misfits makes a failure list the faulty addresses.
  expect(pages.filter(page => !/^https?:\/\/[\w.:/-]+\?p=\d{44}\|3\|[12]$/.test(page))).toEqual([])
})
