// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { askPermission } from '@/core/permission/askPermission'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { AdminMenu } from './AdminMenu'

/**
 * In the first table this status means that the menu itself was left open; another status stands
 * for a staff task left under way.
 */
const WAITING = is.STATUS_WAITING_PRODUCT
const SEARCHING = is.STATUS_SEARCHING_DOCUMENT_REPRINT

/** Lets a minute pass at a station that was left like this. */
async function leaveForAMinute(saleModel: is.SaleModel, left: Partial<SceneSaleState>, isAsked = false) {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const station = await openTestSale({ settings: { general: { saleModel } } })
  await station.fill(left)
  if (isAsked) station.dispatch(askPermission('*'))
  // Faked after the awaited set-up but before the render, so that timers started by the mounted
  // menu run on the test's clock.
  vi.useFakeTimers()
  // Registered as a hook, so real timers come back even when an expectation fails.
  onTestFinished(() => void vi.useRealTimers())
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  act(() =>
    root.render(
      <Provider store={station.store}>
        <AdminMenu />
      </Provider>,
    ),
  )
  // Two seconds beyond the minute. The async form lets promises settle between timers, and act
  // applies the updates they cause.
  await act(() => vi.advanceTimersByTimeAsync(62_000))
  act(() => root.unmount())
  return station
}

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
    // For the catalog in WAITING the menu starts open, and both halves of the check must end
    // false. For the categorized model in SEARCHING the menu is closed from the start, so the
    // unchanged status alone makes it true.
    const { sale } = await leaveForAMinute(saleModel, { showingAdminMenu: saleStatus === WAITING, saleStatus })
    expect(sale().showingAdminMenu || sale().saleStatus !== WAITING).toBe(isThere)
  },
)

// The self-checkout stands here twice: without a sale the question goes away, within a sale it
// stays.
test.each([
  [is.SALEMODEL_PRICECHECKER, false, false],
  [is.SALEMODEL_CATALOG, true, false],
  [is.SALEMODEL_SELFCHECKOUT, false, false],
  [is.SALEMODEL_SELFCHECKOUT, true, true],
  [is.SALEMODEL_TRADITIONAL, false, true],
] as const)(
  'at %s, in a sale: %s, the question who opens the menu still stands: %s',
  async (saleModel, isSelling, isThere) => {
    const { getState } = await leaveForAMinute(saleModel, { saleInitialized: isSelling }, true)
    expect(getState().HelperAskPermission.visible).toBe(isThere)
  },
)
