/*
 * Runs one set of payment methods through several shop settings and compares the names that are
 * offered, in order. Each case opens a fresh sale, fills in the operation and a stale selection,
 * loads the list and checks both the list and the selection.
 */
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { PaymentMethodRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { loadPaymentMethodList } from './loadPaymentMethodList'

/**
 * Written out of sequence on purpose for the sort: "Convênio" stands first here but has sequence
 * 6. A method's own fields are spread last, so "Antigo" stays inactive despite the default of 1.
 */
const METHODS = [
  { name: 'Convênio', type: 'covenant', sequence: 6 },
  { name: 'Dinheiro', type: 'cash', sequence: 1 },
  { name: 'PayGo', type: 'credit-card', tefmodel: 'paygo', acquirer: 'a', sequence: 2 },
  { name: 'SiTef', type: 'credit-card', tefmodel: 'sitef', acquirer: 'a', sequence: 3 },
  { name: 'Pix', type: 'pix', tefmodel: 'paygo', mercadopago: 1, sequence: 4 },
  { name: 'Sinal', type: 'customer-order', sequence: 5 },
  { name: 'Só orçamento', type: 'other', enablesale: 0, sequence: 7 },
  { name: 'Só balcão', type: 'other', enableselfcheckout: 0, enablebudget: 0, sequence: 8 },
  { name: 'Antigo', type: 'cash', active: 0, sequence: 0 },
].map(method => ({ idpaymentmethod: method.name, active: 1, ...method }) as PaymentMethodRecord)

const SITEF: SettingsPatch = { tef: { active: true, model: 'sitef' }, mercadopago: { active: true } }
/**
 * The spread is shallow: a case that gives its own `tef` replaces the whole object, as the last
 * one does to drop `active: true`.
 */
const SELF_CHECKOUT: SettingsPatch = { ...SITEF, general: { saleModel: is.SALEMODEL_SELFCHECKOUT } }

/**
 * `offered` is compared with its order, by sequence. A case without an operation is an ordinary
 * sale.
 */
const CASES: { name: string; settings: SettingsPatch; operation?: is.SaleOperation; offered: string[] }[] = [
  {
    name: 'a terminal offers the cards of its own client, and the Pix of the provider anywhere',
    settings: SITEF,
    offered: ['Dinheiro', 'SiTef', 'Pix', 'Convênio', 'Só balcão'],
  },
  {
    name: 'a budget has methods of its own, and takes no deposit',
    settings: { ...SITEF, customerOrder: { active: true } },
    operation: is.OPERATION_BUDGET,
    offered: ['Dinheiro', 'SiTef', 'Pix', 'Convênio', 'Só orçamento'],
  },
  {
    name: 'a deposit pays where the shop takes orders',
    settings: { tef: { model: '' }, customerOrder: { active: true } },
    offered: ['Dinheiro', 'Sinal', 'Convênio', 'Só balcão'],
  },
  { name: 'nobody takes cash at the self-checkout', settings: SELF_CHECKOUT, offered: ['SiTef', 'Pix'] },
  {
    name: 'a covenant only where it is let in',
    settings: { ...SELF_CHECKOUT, covenant: { active: true, enableOnSelfCheckout: true } },
    offered: ['SiTef', 'Pix', 'Convênio'],
  },
  {
    name: 'a guest without a covenant of the store pays on none, with cards on a machine of their own too',
    settings: { ...SELF_CHECKOUT, tef: { model: 'sitef' } },
    offered: ['Dinheiro', 'SiTef', 'Pix'],
  },
]
for (const { name, settings, operation = is.OPERATION_SALE, offered } of CASES) {
  test(name, async () => {
    const { dispatch, sale, fill } = await openTestSale({ settings, records: { paymentmethod: METHODS } })
    // Of the list before.
    await fill({ operation, selectedPaymentMethodIndex: 3 })
    // Must follow the fill, since the filter reads the operation from the state.
    await dispatch(loadPaymentMethodList())
    expect(sale().paymentMethodList.map(method => method.name)).toEqual(offered)
    // The 3 filled in above would point at some other method of the new list.
    expect(sale().selectedPaymentMethodIndex).toBe(0)
  })
}
