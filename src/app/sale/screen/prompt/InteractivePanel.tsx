import { type CSSProperties, useEffect } from 'react'
import { plainText } from '@/core/kit/plainText'
import { useAppDispatch, useAppState } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'
import { getPromptTexts } from './getPromptTexts'
import { SearchDocumentList } from './SearchDocumentList'
import { SearchProductList } from './SearchProductList'
import './prompt.css'

/** Here the operator should look twice before the next key. */
const CAREFUL_STATUSES: ReadonlySet<is.SaleStatus | null> = new Set([
  is.STATUS_CANCELLING_PAYMENT,
  is.STATUS_CANCELLING_PRODUCT,
  is.STATUS_CONFIRMING_PRODUCT_CANCELATION,
  is.STATUS_SEARCHING_DOCUMENT_CANCELATION,
  is.STATUS_CONFIRMING_CURRENT_SALE_CANCELATION,
  is.STATUS_CONFIRMING_DOCUMENT_PRINT,
  is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT,
  is.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT,
  is.STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT,
  is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION,
  is.STATUS_WAITING_PAYMENT_CHANGE,
  is.STATUS_WAITING_SALE_SURCHARGE,
  is.STATUS_WAITING_SALE_DISCOUNT,
  is.STATUS_CONFIRMING_EXIT,
  is.STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION,
  is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE,
  is.STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION,
  is.STATUS_WAITING_PRODUCT_SURCHARGE_VALUE,
  is.STATUS_WAITING_PAYMENT_INSTALLMENTS,
  is.STATUS_WAITING_PAYMENT_NSU,
  is.STATUS_WAITING_PAYMENT_VALUE,
  is.STATUS_CONFIRMING_FINISH_DOCUMENT,
  is.STATUS_CONFIRMING_BILL_BUDGET,
  is.STATUS_SEARCHING_BUDGET,
  is.STATUS_WAITING_CUSTOMER_EMAIL,
  is.STATUS_CONFIRMING_PRESALE_DELETION,
  is.STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ,
  is.STATUS_CONFIRMING_PROMOTION_CPFCNPJ_ON_DOCUMENT,
])
const CONSULT_STATUSES: ReadonlySet<is.SaleStatus | null> = new Set([
  is.STATUS_WAITING_CONSULT_PRICE,
  is.STATUS_SEARCHING_PRODUCT_CONSULTING,
])

/** The band across the top: what the terminal waits for, and what the operator types. */
export function InteractivePanel() {
  const dispatch = useAppDispatch()
  const main = useAppState(state => getPromptTexts(state).main)
  const secondary = useAppState(state => getPromptTexts(state).secondary)
  const tone = useAppState(({ SceneSale, HelperValueGetter, HelperSettings }) => {
    if (SceneSale.interactiveError) return 'danger'
    const isCareful =
      HelperValueGetter.visible ||
      CAREFUL_STATUSES.has(SceneSale.saleStatus) ||
      (HelperSettings.general.saleModel !== is.SALEMODEL_PRICECHECKER && CONSULT_STATUSES.has(SceneSale.saleStatus))
    return isCareful ? 'warning' : ''
  })

  // While the line is on screen, what stands on it makes the sale a begun one.
  useEffect(() => {
    dispatch(updateSaleReducer({ interactiveIsActive: true }))
    return () => {
      dispatch(updateSaleReducer({ interactiveIsActive: false }))
    }
  }, [dispatch])

  // Some prompts hold marks; parsing every typed digit would be a waste.
  const text = /[<&]/.test(main) ? plainText(main) : main
  return (
    <div className="InteractiveArea">
      <section className={`InteractivePanel ${tone}`} aria-live="polite">
        <div style={{ '--length': text.length } as CSSProperties}>{text}</div>
        {secondary && <div>{secondary}</div>}
      </section>
      <SearchProductList />
      <SearchDocumentList />
    </div>
  )
}
