import { useState } from 'react'
import { getKeyWallTime } from '@/core/keyboard/scanDetector'
import { useKeys } from '@/core/keyboard/useKeys'
import { hasDialogWithButtons } from '@/core/slices/dialogQueue'
import { useAppDispatch } from '@/core/store'
import { enterCode } from '@/sale/item/enterCode'
import { STATUS_SEARCHING_PRODUCT } from '@/type/sale'
import { createScannerBuffer } from './createScannerBuffer'

/** The scanner is the self-checkout's only keyboard. It listens at the gate, where it also hears what others will take. */
export function useGuestScanner() {
  const dispatch = useAppDispatch()
  const [hear] = useState(createScannerBuffer)
  useKeys('gate', (event, { state, saleStatus, overlay, owner, scannedProduct }) => {
    const isCovered =
      overlay !== null ||
      owner === 'field' ||
      // The search field over the shelves takes the code.
      saleStatus === STATUS_SEARCHING_PRODUCT ||
      hasDialogWithButtons(state) ||
      state.HelperAskPermission.visible ||
      state.HelperValueGetter.visible
    const code = hear(event, !isCovered) ?? scannedProduct
    if (isCovered || event.key !== 'Enter') return false
    // At another step than the cart, too: the guest hears of a product that does not enter.
    if (code) dispatch(enterCode(code, { entrySource: 'scanner', readAt: getKeyWallTime(event) }))
    return true
  })
}
