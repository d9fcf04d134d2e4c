// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { dialogShow } from '@/core/slices/dialogQueue'
import { valueGetterType } from '@/core/valueGetter/valueGetter'
import { showStatusPrompt } from '@/sale/input/statusPrompts'
import { openCounter } from '@/sale/item/counterFixture'
import * as is from '@/type/sale'
import { getActionBarOptions, isBarInReach } from './getActionBarOptions'
import { pressBarButton } from './SaleActionBar'

test('the bar confirms the CPF on the keypad, and nothing below a message', async () => {
  const { dispatch, fill, sale, getState } = await openCounter({
    settings: { general: { saleModel: is.SALEMODEL_CATEGORIZED } },
  })
  await fill({ saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ })
  await dispatch(showStatusPrompt())
  for (const digit of '24815360294') dispatch(valueGetterType(digit))
  const confirm = getActionBarOptions(getState()).find(({ keyAction }) => keyAction === 'CONFIRM')
  expect([confirm !== undefined, isBarInReach(getState())]).toEqual([true, true])
  if (confirm) await dispatch(pressBarButton(confirm))
  await expect.poll(() => sale().customerCpfCnpj).toBe('248.153.602-94')

  await fill({ saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ })
  dispatch(dialogShow({ text: 'O CPF informado não é válido' }))
  expect(isBarInReach(getState())).toBe(false)
})
