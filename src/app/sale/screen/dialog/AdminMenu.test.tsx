// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import * as is from '@/type/sale'
import { AdminMenu } from './AdminMenu'

const WAITING = is.STATUS_WAITING_PRODUCT
const SEARCHING = is.STATUS_SEARCHING_DOCUMENT_REPRINT

test.each([
  [is.SALEMODEL_CATALOG, WAITING, false],
  [is.SALEMODEL_CATALOG, SEARCHING, false],
  [is.SALEMODEL_CATALOG, is.STATUS_WAITING_SCREEN_PRINTER, false],
  [is.SALEMODEL_SELFCHECKOUT, SEARCHING, false],
  [is.SALEMODEL_SELFSERVICESCALE, WAITING, false],
  [is.SALEMODEL_CATEGORIZED, SEARCHING, true],
] as const)(
  'left open for a minute at %s in %s, staff work is there for the next one: %s',
  async (saleModel, saleStatus, isThere) => {
    vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
    const { store, fill, sale } = await openTestSale({ settings: { general: { saleModel } } })
    await fill({ showingAdminMenu: saleStatus === WAITING, saleStatus })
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
    await act(() => vi.advanceTimersByTimeAsync(62_000))
    expect(sale().showingAdminMenu || sale().saleStatus !== WAITING).toBe(isThere)
    act(() => root.unmount())
  },
)
