/*
 * Runs the choice of fiscal model through a table of sales, one test per row. A row gives the
 * customer and, where they matter, the fiscal settings, total, operator's choices and
 * self-checkout; the loop builds settings and document from it and compares what getDocumentModel
 * returns. The last test turns to documents that already carry a model, which
 * getDefaultDocumentModel may have to respect.
 */
import { expect, test } from 'vitest'
import type { StoredSettings } from '@/type/HelperSettings'
import { getDefaultDocumentModel, getDocumentModel, isCpfNfeAsked, type ModelChoices } from './documentModel'

const CPF = '529.982.247-25'
const CNPJ = '11.222.333/0001-81'
/**
 * Contains letters and a mask on purpose: the row for the store itself enters the same CNPJ in
 * lower case without a mask, and gets "65" only if both forms normalize to the same text.
 */
const STORE_CNPJ = '12.ABC.345/01DE-35'

type Fiscal = StoredSettings['fiscal']

/**
 * The fiscal part is active unless a row says otherwise, because the spread comes after the
 * default. Without active, isNfeOnDemandEnabled is false and a choice made with the button counts
 * for nothing.
 */
const createSettings = (
  fiscal: Fiscal,
  saleModel: 'SALEMODEL_TRADITIONAL' | 'SALEMODEL_SELFCHECKOUT',
): StoredSettings => ({ fiscal: { active: true, ...fiscal }, general: { saleModel }, store: { cnpj: STORE_CNPJ } })

/**
 * What a row omits takes a default in the loop: a total of 50, far below IDENTIFIED_TOTAL, and a
 * counter with an operator. The limit itself is included, so 10,000 gives "55" and 9,999.99 gives
 * "65". A total of 20,000 with no customer still gives "65", since needsNfeForCustomer stops at an
 * empty CPF/CNPJ.
 */
const CASES: {
  name: string
  customer: string | null
  fiscal?: Fiscal
  total?: number
  choices?: ModelChoices
  selfCheckout?: boolean
  model: '55' | '65'
}[] = [
  { name: 'nobody', customer: null, total: 20_000, fiscal: { transmit55WhenCnpj: true }, model: '65' },
  { name: 'a CPF', customer: CPF, model: '65' },
  { name: 'a CPF, always wanted', customer: CPF, fiscal: { nfeForCpfMode: 'always' }, model: '55' },
  { name: 'a CPF, asked for nothing', customer: CPF, fiscal: { nfeForCpfMode: 'ask' }, model: '65' },
  {
    name: 'a CPF that asked for it',
    customer: CPF,
    fiscal: { nfeForCpfMode: 'ask' },
    choices: { customerNfeRequested: true },
    model: '55',
  },
  {
    name: 'a coupon chosen with the button',
    customer: CPF,
    fiscal: { nfeForCpfMode: 'always' },
    choices: { saleNoteModel: '65' },
    model: '65',
  },
  { name: 'an NF-e chosen with the button', customer: CPF, choices: { saleNoteModel: '55' }, model: '55' },
  {
    name: 'a choice although the button is hidden',
    customer: CPF,
    fiscal: { nfeOnDemandButton: false },
    choices: { saleNoteModel: '55' },
    model: '65',
  },
  { name: 'a company', customer: CNPJ, model: '65' },
  { name: 'a company where the store wants it', customer: CNPJ, fiscal: { transmit55WhenCnpj: true }, model: '55' },
  {
    name: 'a company that chose the coupon',
    customer: CNPJ,
    fiscal: { transmit55WhenCnpj: true, nfeForCnpjMode: 'ask' },
    choices: { customerCnpjModel: '65' },
    model: '65',
  },
  {
    name: 'the store itself',
    customer: '12abc34501de35',
    total: 20_000,
    fiscal: { transmit55WhenCnpj: true },
    choices: { saleNoteModel: '55' },
    model: '65',
  },
  { name: 'R$ 10.000,00', customer: CPF, total: 10_000, fiscal: { transmit55WhenCnpj: true }, model: '55' },
  { name: 'R$ 9.999,99', customer: CPF, total: 9_999.99, fiscal: { transmit55WhenCnpj: true }, model: '65' },
  {
    name: 'a CPF at the self-checkout',
    customer: CPF,
    fiscal: { nfeForCpfMode: 'always' },
    choices: { saleNoteModel: '55' },
    selfCheckout: true,
    model: '65',
  },
  {
    name: 'a company at the self-checkout',
    customer: CNPJ,
    fiscal: { transmit55WhenCnpj: true },
    selfCheckout: true,
    model: '55',
  },
]
for (const { name, customer, fiscal, total = 50, choices, selfCheckout, model } of CASES) {
  test(`${name}: ${model}`, () => {
    const settings = createSettings(fiscal, selfCheckout ? 'SALEMODEL_SELFCHECKOUT' : 'SALEMODEL_TRADITIONAL')
    const document = { customer_cpf_cnpj: customer, total_document: total }
    expect(getDocumentModel(document, settings, choices)).toBe(model)
  })
}

// Neither call passes choices, and transmit55WhenCnpj is unset, so the "55" can come only from the
// model on the document: through isCpfNfeWanted for the CPF, through isCnpjNfeAsked for the CNPJ.
test('a stored document keeps the model that was asked for', () => {
  const settings = createSettings({ nfeForCpfMode: 'ask', nfeForCnpjMode: 'ask' }, 'SALEMODEL_TRADITIONAL')
  expect(isCpfNfeAsked({ customer_cpf_cnpj: CPF }, settings)).toBe(true)
  expect(getDefaultDocumentModel({ customer_cpf_cnpj: CPF, model: '55' }, settings)).toBe('55')
  expect(getDefaultDocumentModel({ customer_cpf_cnpj: CNPJ, model: '55' }, settings)).toBe('55')
  expect(getDefaultDocumentModel({ customer_cpf_cnpj: CNPJ, model: '65' }, settings)).toBe('65')
})
