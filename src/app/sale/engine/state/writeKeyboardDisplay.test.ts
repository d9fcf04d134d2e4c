// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { storage } from '@/core/storage'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'

test('the keyboard shows prompts and names as the screen does, without marks and accents', async () => {
  const { dispatch } = await openTestSale()
  // The display is written to only when the stored keyboard model is 'smak' and a shell is
  // present, so the test provides both.
  storage.setItem('settings', JSON.stringify({ general: { keyboardModel: 'smak' } }))
  const send = vi.fn()
  vi.stubGlobal('shell', { send, request: vi.fn(), on: () => () => {} })
  onTestFinished(() => void vi.unstubAllGlobals())
  // Takes the newest display text and passes over other messages to the shell; undefined if none
  // was written.
  const shown = () => send.mock.calls.filter(([name]) => name === 'keyboard_screen_write').at(-1)?.[1].text

  const serviceOrder = { code: 5 } as unknown as SceneSaleState['serviceOrder']
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_CONFIRMING_CURRENT_SALE_CANCELATION, serviceOrder }))
  expect(shown()).toBe('Deseja cancelar a venda e desistir da OS nº 5? A OS voltara a ficar disponivel para cobranca.')

  // The name is escaped before the marks are stripped, so its own <b> and & are shown as typed,
  // while the <br> of the prompt above became a space.
  const lastProductAdded = makeLine({ product_name: 'PÃO <b> & CIA', quantity: 2 })
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT, lastProductAdded }))
  expect(shown()).toBe('2x PAO <b> & CIA')
})
