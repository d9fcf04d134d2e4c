// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { DocumentRecord } from '@/type/database'
import { concatPrintContent } from '../print/PrintBuilder'
import { buildDocumentPrintout } from './printDocument'

const KEY = '35261211222333000181650010000000011000040969'
const SALE = {
  iddocument: 'S',
  created: new Date(2026, 11, 26, 14, 30, 15),
  status: 'active',
  operation: 'sale',
  model: '65',
  document_number: 1,
  document_series: 1,
  terminal_number: 7,
  iduser: 'ana',
  sale_key: KEY,
  contingency: 1,
  total_gross: 40.96,
  total_document: 40.96,
  total_quantity: 3,
  total_discount: 0,
} as DocumentRecord
const RECORDS = {
  document: [SALE],
  user: [{ iduser: 'ana', name: 'Ana Souza' }],
  documentproduct: [
    {
      iddocumentproduct: '1',
      iddocument: 'S',
      sequential: 1,
      product_name: 'Café Torrado 500g',
      unit: 'UN',
      quantity: 2,
      price: 12.5,
    },
    {
      iddocumentproduct: '2',
      iddocument: 'S',
      sequential: 2,
      product_name: 'Queijo Minas',
      unit: 'KG',
      quantity: 0.4,
      price: 39.9,
    },
  ],
  documentpayment: [
    {
      iddocumentpayment: '1',
      iddocument: 'S',
      created: new Date(),
      paymentmethod_name: 'Dinheiro',
      total_received: 50,
      total_change: 9.04,
    },
  ],
}
const SETTINGS = { fiscal: { federalAverageTax: 13.45, stateAverageTax: 18, fiscalEnvironment: 2 } }

async function print(columns: number, change: Partial<DocumentRecord> = {}) {
  const { getState } = await openTestSale({
    settings: { ...SETTINGS, printer: { model: 'escpos', address: 'gpos', columns } },
    records: { ...RECORDS, document: [{ ...SALE, ...change }] } as never,
  })
  return concatPrintContent((await buildDocumentPrintout(getState(), 'S')) ?? '')
}

/** The lines between the store's header and the QR code, blanks at the ends aside. */
const readBody = (printout: string) =>
  printout
    .slice(printout.indexOf('NOTA FISCAL'), printout.indexOf(':qrcode:'))
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean)

test('the customer holds a coupon that adds up', async () => {
  const printout = await print(48)
  expect(readBody(printout)).toEqual([
    'NOTA FISCAL DE CONSUMIDOR ELETRONICA',
    'Num: 000001  Data: 26/12/2026  Hora: 14:30:15',
    'Caixa: 007  Operador: Ana Souza',
    '-'.repeat(48),
    'CPF/CNPJ do consumidor: nao informado',
    '-'.repeat(48),
    '#   Descricao           Qtde X Preco       Total',
    '-'.repeat(48),
    '001 Cafe Torrado        2 UN X 12,50       25,00',
    '002 Queijo Minas    0,400 KG X 39,90       15,96',
    'TOTAL                                      40,96',
    'Qtde de itens                                  3',
    'Dinheiro                                   50,00',
    'Troco                                       9,04',
    '-'.repeat(48),
    'OBSERVACOES DO CONTRIBUINTE',
    'Trib Aprox R$5,51 Fed, R$7,37 Est; Fonte: IBPT',
    '-'.repeat(48),
    KEY,
    'EMITIDO EM CONTINGENCIA',
    'Dados fiscais sujeitos a alteracao',
  ])
  expect(printout).toContain(`:qrcode:https://www.homologacao.nfce.fazenda.sp.gov.br/qrcode?p=${KEY}|3|2`)
})

test('narrow paper keeps the figures of every item', async () => {
  expect(await print(32)).toContain('\n001        2 UN X 12,50      25,00\n')
})

test('a sale cancelled before it was transmitted says that no coupon exists', async () => {
  const printout = await print(48, { status: 'cancelled', cancelled: new Date(2026, 11, 26, 15) })
  expect(printout).toContain('Venda cancelada antes da transmissao a Sefaz.')
  expect(printout).not.toContain(':barcode:')
})
