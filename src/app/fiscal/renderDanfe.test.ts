// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { buildDocumentXml } from '../../../standins/portal/fiscal/documentXml'
import { renderCode128 } from './renderCode128'
import { renderDanfe } from './renderDanfe'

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
  const shown = ['Mercado & Filhos', 'Nº 4567', '135260000000001', '<img src=x', '5102', '2,0000', '12,50', '1.234,50']
  expect(shown.filter(part => !text.includes(part))).toEqual([])
  expect(page.querySelector('img')).toBeNull()
  expect(() => renderDanfe('<outra/>', KEY)).toThrow('O XML da NF-e não pôde ser lido.')
})

test('the barcode of a key of digits takes half the room of one with letters', () => {
  const readWidth = (text: string) => Number(/viewBox="0 0 (\d+)/.exec(renderCode128(text))?.[1])
  expect([readWidth(KEY), readWidth(KEY.replace('0001', 'A001'))]).toEqual([277, 519])
})
