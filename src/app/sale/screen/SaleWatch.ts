/**
 * Everything that the sale scene does beside drawing, in the order in which it begins. It stands beside the layout, so
 * that what it watches draws nothing anew.
 */

import { useEffect, useRef } from 'react'
import { refreshBleedGate } from '@/cashier/books/bleedLimit'
import { openSaleGate, takeKeys } from '@/core/keyboard/keyRoad'
import { dialogRemove } from '@/core/slices/dialogQueue'
import { type AppThunk, useAppDispatch, useAppState, useAppStore } from '@/core/store'
import { valueGetterHide } from '@/core/valueGetter/valueGetter'
import { setLoading } from '@/core/veil/setLoading'
import { keepScannerAwake } from '@/device/native/keepScannerAwake'
import { startSunmiScanner, stopSunmiScanner } from '@/device/native/sunmiScanner'
import { dialogCashierClosed, hasOpenCashier, isCashierControlActive } from '@/helper/Function/cashier/openCashier'
import { getErrorMessage } from '@/helper/Function/errors'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { reportError } from '@/helper/Function/report/reportError'
import { isSaleScene } from '@/helper/Function/screen'
import {
  cancelMercafacilTransaction,
  startMercafacilTransaction,
} from '@/payment/club/mercafacil/mercafacilTransaction'
import { grantMercafacilBenefit } from '@/payment/customer/mercafacilBenefit'

import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { keepKeysOf } from '@/sale/input/saleGate'
import { prepareProductSearch } from '@/sale/item/catalogueNames'
import { isPriceConsultStatus } from '@/sale/item/isPriceConsultStatus'
import { leavePriceConsult, PRICE_CONSULT_IDLE_MS } from '@/sale/item/priceConsult'

import { SALEMODEL_PRICECHECKER, STATUS_WAITING_PAYMENT_METHOD, STATUS_WAITING_PRODUCT } from '@/type/sale'

import { isCounter } from '@/type/saleModels'
import { checkTefOnArrival } from './checkTefOnArrival'
import { goOnAsChosen, restoreSavedSale } from './restoreSavedSale'
import { listenToDeviceScanner } from './typeReadCode'
import { useAbsence } from './useAbsence'

export function SaleWatch() {
  const { dispatch, getState } = useAppStore()
  const saleModel = useAppState(state => state.HelperSettings.general.saleModel)
  // The other models have screens with keys of their own.
  const takesKeysHere = isCounter({ saleModel }) || saleModel === SALEMODEL_PRICECHECKER
  const onlyPreSales = useAppState(state => state.HelperSettings.presale.keepOnlyPreSaleWorking)
  const iduser = getLoggedUser()?.iduser

  useEffect(() => {
    writeNativeLog('event=sale_scene_entered')
    listenToDeviceScanner()
    return () => {
      writeNativeLog('event=sale_scene_left')
      dispatch(closeSaleQuestions())
    }
  }, [dispatch])

  // The stored sale is back before the first key arrives.
  const hasArrived = useRef(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another way of selling begins with the next sale
  useEffect(() => {
    dispatch(hasArrived.current ? goOnAsChosen() : restoreSavedSale())
    hasArrived.current = true
  }, [dispatch, saleModel, onlyPreSales])

  useEffect(() => {
    if (!takesKeysHere) return
    const closeGate = openSaleGate(keepKeysOf(getState))
    const stopTakingKeys = takeKeys('sale', (event, note) => {
      dispatch(handleSaleKeyPress(event, note))
      return 'judged'
    })
    return () => {
      closeGate()
      stopTakingKeys()
    }
  }, [dispatch, getState, takesKeysHere])

  useOpenCashier(iduser)
  useDeviceScanner()
  useBleedGate(iduser)
  usePriceConsultRelease()
  useLoadingVeil()
  useAbsence()
  useEffect(() => {
    dispatch(checkTefOnArrival())
  }, [dispatch])
  useMercafacil()
  useProductSearch()
  return null
}

/** The search has the names at hand when the scene opens, and as soon as a download has brought new ones. */
function useProductSearch() {
  const downloadedAt = useAppState(state => state.HelperSettings.synchronization.productSynchronizedAt)
  useEffect(() => {
    if (downloadedAt) prepareProductSearch()
  }, [downloadedAt])
}

/** Whoever leaves the sale answers none of its questions; all other dialogs stay until they are read. */
function closeSaleQuestions(): AppThunk {
  return (dispatch, getState) => {
    dispatch(valueGetterHide())
    for (const { belongsToSale, dialogId } of getState().HelperDialog.dialogs) {
      if (belongsToSale) dispatch(dialogRemove(dialogId))
    }
  }
}

/** Sales belong to a cashier. */
function useOpenCashier(iduser: string | undefined) {
  const dispatch = useAppDispatch()
  // biome-ignore lint/correctness/useExhaustiveDependencies: every operator has a cashier of his own
  useEffect(() => {
    dispatch(checkOpenCashier())
  }, [dispatch, iduser])
}

function checkOpenCashier(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!isCashierControlActive(getState())) return
    try {
      const isOpen = await hasOpenCashier(getState())
      if (!isOpen && isSaleScene()) dispatch(dialogCashierClosed())
    } catch (error) {
      reportError('medium', 'terminal-cashier', `Falha ao verificar o caixa aberto na venda: ${getErrorMessage(error)}`)
    }
  }
}

/** The built-in scanner reads only while a product may come in. */
function useDeviceScanner() {
  const device = useAppState(state => state.HelperSettings.printer.address)
  useEffect(() => keepScannerAwake(String(device)), [device])
  const isReading = useAppState(
    ({ SceneSale, HelperScreenSaver }) =>
      SceneSale.saleStatus === STATUS_WAITING_PRODUCT && !SceneSale.bleedGate && !HelperScreenSaver.active,
  )
  useEffect(() => {
    if (!isReading) return
    startSunmiScanner()
    return stopSunmiScanner
  }, [isReading])
}

/** The drawer is looked at on arrival, and again after money may have been taken out. */
function useBleedGate(iduser: string | undefined) {
  const { dispatch, getState } = useAppStore()
  // biome-ignore lint/correctness/useExhaustiveDependencies: every operator has a cashier of his own
  useEffect(() => {
    dispatch(refreshBleedGate())
  }, [dispatch, iduser])

  const isMoving = useAppState(state => state.HelperCashierMovement.visible)
  useEffect(() => {
    if (!isMoving && getState().SceneSale.bleedGate) dispatch(refreshBleedGate())
  }, [dispatch, getState, isMoving])
}

/** A consultation that a supervisor released does not stay open behind his back. */
function usePriceConsultRelease() {
  const dispatch = useAppDispatch()
  const activity = useAppState(({ SceneSale: sale, HelperAskPermission }) =>
    sale.priceConsultReleasedBy && !HelperAskPermission.visible && isPriceConsultStatus(sale.saleStatus)
      ? `${sale.saleStatus} ${sale.interactiveHumanIn}`
      : null,
  )
  const found = useAppState(({ SceneSale }) => (activity === null ? null : SceneSale.searchProductResult))
  // biome-ignore lint/correctness/useExhaustiveDependencies: typing and new results start the time anew
  useEffect(() => {
    if (activity === null) return
    const timer = window.setTimeout(() => dispatch(leavePriceConsult()), PRICE_CONSULT_IDLE_MS)
    return () => window.clearTimeout(timer)
  }, [dispatch, activity, found])
}

/** What the sale waits for is shown by the application's one veil. */
function useLoadingVeil() {
  const dispatch = useAppDispatch()
  const loading = useAppState(state => state.SceneSale.loading)
  const text = useAppState(state => state.SceneSale.loadingText)
  const icon = useAppState(state => state.SceneSale.loadingIcon)
  useEffect(() => {
    if (!loading) return
    dispatch(setLoading(true, text, icon))
    return () => {
      dispatch(setLoading(false))
    }
  }, [dispatch, loading, text, icon])
}

/** The club follows a sale from its first line to its end. */
function useMercafacil() {
  const dispatch = useAppDispatch()
  const runningFor = useAppState(
    ({ SceneSale, HelperSettings }) =>
      SceneSale.saleInitialized &&
      HelperSettings.mercafacil?.active &&
      isCounter(HelperSettings.general) &&
      SceneSale.saleKey,
  )
  useEffect(() => {
    dispatch(runningFor ? startMercafacilTransaction() : cancelMercafacilTransaction())
  }, [dispatch, runningFor])

  // An answer that came during a payment's entry waits for the way back to the methods.
  const isChoosing = useAppState(state => state.SceneSale.saleStatus === STATUS_WAITING_PAYMENT_METHOD)
  useEffect(() => {
    if (isChoosing) dispatch(grantMercafacilBenefit())
  }, [dispatch, isChoosing])
}
