/*
 * Runs the choice of a cash return on a test sale, with the customer known or not, with an NF-e,
 * and without an open cashier. Each case fills a sale that waits for the return type, makes the
 * choice and compares the state. The status prompt is shown afterwards, to see that the proposed
 * CPF reaches the input.
 */
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import { showStatusPrompt } from '@/sale/input/statusPrompts'
import type { ReturnOriginDocument, SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { chooseCashReturn } from './returnType'

const KNOWN = { customerCpfCnpj: '111.444.777-35', customerName: 'Ana' }
const OPEN = { idcashiercontrol: 'shift', opened: new Date(), created: new Date() }
const QUESTION: Partial<SceneSaleState> = {
  saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ,
  nextSaleStatus: is.STATUS_WAITING_CUSTOMER_NAME,
}

/**
 * Differs from the CPF in KNOWN, so that the NF-e case shows which of the two is proposed.
 */
const SOLD_TO_SOMEBODY = { customer_cpf_cnpj: '248.153.602-94' } as ReturnOriginDocument

const CASES: { name: string; sale?: Partial<SceneSaleState>; isOpen?: boolean; result: Partial<SceneSaleState> }[] = [
  {
    name: 'who gets cash is asked for his CPF and his name',
    sale: { returnOriginDocument: SOLD_TO_SOMEBODY },
    result: { ...QUESTION, interactiveHumanIn: '' },
  },
  { name: 'but not when both are known', sale: KNOWN, result: { saleStatus: is.STATUS_WAITING_PRODUCT } },
  {
    name: 'an NF-e asks for the customer in any case, and proposes that of the sale',
    sale: {
      ...KNOWN,
      returnNfeRequested: true,
      returnOriginDocument: SOLD_TO_SOMEBODY,
    },
    result: {
      ...QUESTION,
      interactiveHumanIn: '24815360294',
      interactiveHumanOut: '248.153.602-94',
    },
  },
  { name: 'without an open cashier the operator is warned, and goes on', isOpen: false, result: QUESTION },
]
for (const { name, sale: fields, isOpen = true, result } of CASES) {
  test(name, async () => {
    // The cashier is active in the settings of each case, so the stored record alone decides
    // whether the warning appears.
    const { dispatch, sale, fill, getState } = await openTestSale({
      settings: { cashier: { active: true, activePortal: true } },
      records: isOpen ? { cashiercontrol: [OPEN] } : {},
    })
    await fill({ operation: is.OPERATION_SALE_RETURN, saleStatus: is.STATUS_CHOOSING_RETURN_TYPE, ...fields })
    await dispatch(chooseCashReturn())
    expect(sale()).toMatchObject({ returnType: 'cash', ...result })
    await dispatch(showStatusPrompt())
    // Where a case expects no proposal, the input has to be empty.
    expect(getState().HelperValueGetter.value).toBe(result.interactiveHumanIn ?? '')
    expect(getState().HelperDialog.dialogs.map(({ title }) => title)).toEqual(isOpen ? [] : ['Caixa fechado'])
  })
}
