import { expect, test } from 'vitest'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { showStatusPrompt } from '@/sale/input/statusPrompts'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { chooseCashReturn } from './returnType'

const KNOWN = { customerCpfCnpj: '111.444.777-35', customerName: 'Ana' }
const OPEN = { idcashiercontrol: 'shift', opened: new Date(), created: new Date() }
const QUESTION: Partial<SceneSaleState> = {
  saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ,
  nextSaleStatus: is.STATUS_WAITING_CUSTOMER_NAME,
}

const CASES: { name: string; sale?: Partial<SceneSaleState>; isOpen?: boolean; result: Partial<SceneSaleState> }[] = [
  { name: 'who gets cash is asked for his CPF and his name', result: QUESTION },
  { name: 'but not when both are known', sale: KNOWN, result: { saleStatus: is.STATUS_WAITING_PRODUCT } },
  {
    name: 'an NF-e asks for the customer in any case, and proposes that of the sale',
    sale: {
      ...KNOWN,
      returnNfeRequested: true,
      returnOriginDocument: { customer_cpf_cnpj: '248.153.602-94' } as never,
    },
    result: {
      ...QUESTION,
      interactiveHumanIn: '24815360294',
      interactiveHumanOut: 'CPF ou CNPJ do cliente: 248.153.602-94',
    },
  },
  { name: 'without an open cashier the operator is warned, and goes on', isOpen: false, result: QUESTION },
]
for (const { name, sale: fields, isOpen = true, result } of CASES) {
  test(name, async () => {
    const { dispatch, sale, fill, getState } = await openTestSale({
      settings: { cashier: { active: true, activePortal: true } },
      records: isOpen ? { cashiercontrol: [OPEN] } : {},
    })
    await fill({ operation: is.OPERATION_SALE_RETURN, saleStatus: is.STATUS_CHOOSING_RETURN_TYPE, ...fields })
    await dispatch(chooseCashReturn())
    expect(sale()).toMatchObject({ returnType: 'cash', ...result })
    await dispatch(showStatusPrompt())
    expect(getState().HelperValueGetter.value).toBe(result.interactiveHumanIn ?? '')
    expect(getState().HelperDialog.dialogs.map(({ title }) => title)).toEqual(isOpen ? [] : ['Caixa fechado'])
  })
}

test('cash that the drawer does not hold is not paid out; the customer can have a voucher', async () => {
  const money = { idpaymentmethod: 'cash', name: 'Dinheiro', type: 'cash', active: 1 }
  const opening = { idcashiercontrolpaymentmethod: 'o', idcashiercontrol: 'shift', operation: 'open', amount: 18.83 }
  const { dispatch, sale, fill, getState } = await openTestSale({
    settings: { cashier: { active: true, activePortal: true } },
    records: {
      cashiercontrol: [OPEN],
      paymentmethod: [money],
      cashiercontrolpaymentmethod: [{ ...opening, idpaymentmethod: 'cash', created: new Date() } as never],
    },
  })
  const beans = makeLine({ price: 18.84 })
  await fill({ operation: is.OPERATION_SALE_RETURN, saleStatus: is.STATUS_CHOOSING_RETURN_TYPE, productList: [beans] })
  await dispatch(chooseCashReturn())
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_CHOOSING_RETURN_TYPE, returnType: null })
  const [dialog] = getState().HelperDialog.dialogs
  expect(dialog?.text).toContain('receberia R$ 18,84, e há R$ 18,83 em')
  await dialog?.buttons?.find(({ text }) => text === 'Gerar vale-troca')?.onClick?.()
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, returnType: 'exchange-voucher' })

  await fill({ productList: [{ ...beans, price: 18.83 }], saleStatus: is.STATUS_CHOOSING_RETURN_TYPE })
  await dispatch(chooseCashReturn())
  expect(sale().returnType).toBe('cash')
})
