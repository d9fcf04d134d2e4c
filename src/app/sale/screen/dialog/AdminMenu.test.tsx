// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import * as is from '@/type/sale'
import { AdminMenu } from './AdminMenu'

test.each([
  [is.SALEMODEL_CATALOG, false],
  [is.SALEMODEL_SELFSERVICESCALE, false],
  [is.SALEMODEL_CATEGORIZED, true],
] as const)('left open for a minute at %s, the menu is there for the next one: %s', async (saleModel, isThere) => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const { store, fill, sale } = await openTestSale({ settings: { general: { saleModel } } })
  await fill({ showingAdminMenu: true })
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  act(() =>
    root.render(
      <Provider store={store}>
        <AdminMenu />
      </Provider>,
    ),
  )
  act(() => void vi.advanceTimersByTime(62_000))
  expect(sale().showingAdminMenu).toBe(isThere)
  act(() => root.unmount())
})
