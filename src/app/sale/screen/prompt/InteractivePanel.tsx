import { type CSSProperties, useEffect } from 'react'
import { plainText } from '@/core/kit/plainText'
import { useAppDispatch, useAppState } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { SALEMODEL_PRICECHECKER } from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'
import { getPromptTexts } from './getPromptTexts'
import { SearchDocumentList } from './SearchDocumentList'
import { SearchProductList } from './SearchProductList'
import './prompt.css'

/** The band across the top: what the terminal waits for, and what the operator types. */
export function InteractivePanel() {
  const dispatch = useAppDispatch()
  const main = useAppState(state => getPromptTexts(state).main)
  const secondary = useAppState(state => getPromptTexts(state).secondary)
  const tone = useAppState(({ SceneSale, HelperValueGetter, HelperSettings }) => {
    if (SceneSale.interactiveError) return 'danger'
    const { careful, phase } = getStatusTraits(SceneSale.saleStatus)
    // The price checker does nothing else: there a price is no step aside.
    const isConsult = phase === 'price' && HelperSettings.general.saleModel !== SALEMODEL_PRICECHECKER
    return HelperValueGetter.visible || careful || isConsult ? 'warning' : ''
  })

  // While the line is on screen, what stands on it makes the sale a begun one.
  useEffect(() => {
    dispatch(updateSaleReducer({ interactiveIsActive: true }))
    return () => {
      dispatch(updateSaleReducer({ interactiveIsActive: false }))
    }
  }, [dispatch])

  const text = plainText(main)
  return (
    <div className="InteractiveArea">
      <section className={`InteractivePanel ${tone}`} aria-live="polite">
        <div style={{ '--length': text.length } as CSSProperties}>{text}</div>
        {secondary && <div>{plainText(secondary)}</div>}
      </section>
      <SearchProductList />
      <SearchDocumentList />
    </div>
  )
}
