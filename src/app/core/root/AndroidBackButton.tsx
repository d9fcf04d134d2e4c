import { useEffect } from 'react'
import { useAppState } from '@/core/store'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { isSaleScene } from '@/helper/Function/screen'

const PRIORITY = 100

/** On a self-checkout tablet the back key doesn't take a customer out of the sale. */
export function AndroidBackButton() {
  const saleModel = useAppState(state => state.HelperSettings.general.saleModel)
  useEffect(() => {
    if (saleModel !== 'SALEMODEL_SELFCHECKOUT') return
    return globalThis.android?.takeBackKey(PRIORITY, passOn => {
      if (isSaleScene()) writeNativeLog('event=back_button_ignored|scene=Sale')
      else passOn()
    })
  }, [saleModel])
  return null
}
