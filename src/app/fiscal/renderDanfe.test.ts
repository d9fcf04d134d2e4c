// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { renderCode128 } from '@/helper/Function/renderCode128'
import { buildDocumentXml } from '../../../standins/portal/fiscal/documentXml'
import { renderDanfe } from './renderDanfe'

/**
 * 44 digits, an even count without letters, so the barcode can take them in pairs.
 */
const KEY = '35260311222333000181550010000045671876543210'

test('the sheet of an NF-e shows its goods and totals, and nothing written by a customer acts in it', () => {
  const line = { product_code: '101', product_name: '<img src=x onerror=steal()>', quantity: 2, price: 12.5 }
  const xml = buildDocumentXml({ total_document: 1234.5 }, [{ ...line, total_gross: 25, cfop: '5102' }], [], {
    key: KEY,
    protocol: '135260000000001',
    issued: '2026-03-02T12:00:00Z',
    numbering: { model: '55', series: 1, number: 4567 },
    store: { cnpj: '11.222.333/0001-81', socialName: 'Mercado & Filhos' },
  })
  const page = new DOMParser().parseFromString(renderDanfe(xml, KEY), 'text/html')
  const text = page.body.textContent ?? ''
  // The text content holds `<img src=x` only if the name was escaped; as a real tag it would be an
  // element and leave no text. The query for `img` below checks the other side of this.
  const shown = [
    'Mercado & Filhos',
    'Nº 000.004.567',
    '135260000000001',
    '<img src=x',
    '5102',
    '2,0000',
    '12,50',
    '1.234,50',
  ]
  // Comparing what is missing with an empty list makes a failure name the missing parts.
  expect(shown.filter(part => !text.includes(part))).toEqual([])
  expect(page.querySelector('img')).toBeNull()
  expect(() => renderDanfe('<outra/>', KEY)).toThrow('O XML da NF-e não pôde ser lido.')
})

test('a long invoice loses nothing, and each of its sheets says whose and which it is', () => {
  // Enough items, each with a note, to run past the first sheet and the one after it.
  const lines = Array.from({ length: 70 }, (_, index) => ({
    product_name: `Item ${index}`,
    quantity: 14.3,
    price: 37.645,
    note: 'Lote 7',
  }))
  // The note has 60 × 21 + 4 = 1264 letters, while the box on the first sheet takes 8 lines of 80.
  // The rest has to follow the items, which is why `Fim.` is expected on the last sheet.
  const document = { note: `${'Entregar pela manhã. '.repeat(60)}Fim.`, customer_cpf_cnpj: '12.ABC.345/01DE-35' }
  // The instalment is put into the finished XML by hand. Its title and single row take 6 + 2.8 mm
  // from the items of the first sheet.
  const xml = buildDocumentXml(document, lines, [], {
    key: KEY,
    protocol: '1',
    issued: '2026-03-02T12:00:00Z',
    numbering: { model: '55', series: 1, number: 1 },
    store: { socialName: 'Mercado Modelo' },
  }).replace('<pag>', '<cobr><dup><nDup>001</nDup><dVenc>2026-04-01</dVenc><vDup>99.90</vDup></dup></cobr><pag>')
  const page = new DOMParser().parseFromString(renderDanfe(xml, KEY), 'text/html')
  const sheets = Array.from(page.querySelectorAll('section'), sheet => sheet.textContent)
  expect(sheets).toHaveLength(3)
  for (const [index, sheet] of sheets.entries()) {
    // The flag `s` lets the dots run across line breaks. The order counts: issuer, sheet number,
    // then the key in groups of four.
    expect(sheet).toMatch(new RegExp(`Mercado Modelo.*Folha ${index + 1}/3.*3526 0311`, 's'))
  }
  // One description for each item: none is lost or repeated where a sheet ends.
  expect(page.querySelectorAll('.description')).toHaveLength(70)
  const shown = [
    'Recebemos de',
    '12.ABC.345/01DE-35',
    '37,645',
    'Lote 7',
    '001 – 01/04/2026 – R$ 99,90',
    '9 – Sem frete',
  ]
  expect(shown.filter(part => !sheets[0].includes(part))).toEqual([])
  expect(sheets[2]).toContain('Fim.')
})

test('the bars of any key are at least 0.2 mm wide in their 80 mm', () => {
  const readWidth = (text: string) => Number(/viewBox="0 0 (\d+)/.exec(renderCode128(text))?.[1])
  // 22 pairs, the start and the checksum are 24 symbols of 11 units each, and the stop has 13: 264
  // + 13 = 277.
  expect(readWidth(KEY)).toBe(277)
  expect(80 / readWidth(KEY.replace('112223330001', 'A1B2C3D4E5FG'))).toBeGreaterThan(0.2)
})
