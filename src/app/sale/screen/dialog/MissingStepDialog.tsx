import { useAppDispatch, useAppState } from '@/core'
import { StatusDialog } from '@/core/kit/StatusDialog'
import { goToPayment, updateSaleReducer } from '@/sale/engine'
import { resetProduct } from '@/sale/item'
import * as is from '@/type/sale'

/** Questions about the product being entered: without an answer it does not enter. */
const PRODUCT_STEPS: readonly is.SaleStatus[] = [
  is.STATUS_WAITING_PRODUCT_COMPLEMENTS,
  is.STATUS_WAITING_PIZZA_ASSEMBLY,
  is.STATUS_SELECTING_PRICE_LIST,
  is.STATUS_LABEL_WEIGHT_MISMATCH,
]
const SALE_STEPS: readonly is.SaleStatus[] = [
  is.STATUS_SEARCHING_CUSTOMER,
  is.STATUS_MANAGING_PRESALE,
  is.STATUS_WAITING_FIDELITY_CPFCNPJ,
]

/** Says honestly that a step of the sale has no screen on this terminal yet, and leads back to the products. */
export function MissingStepDialog() {
  const dispatch = useAppDispatch()
  const isProductStep = useAppState(({ SceneSale }) => PRODUCT_STEPS.some(step => step === SceneSale.saleStatus))
  const isPaymentNext = useAppState(({ SceneSale }) => SceneSale.nextSaleStatus === is.STATUS_WAITING_PAYMENT_METHOD)
  const step = useAppState(({ SceneSale }) => SceneSale.interactiveMachine)
  const goBack = () => {
    dispatch(isProductStep ? resetProduct() : updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }))
    if (isPaymentNext) dispatch(goToPayment())
  }
  return (
    <StatusDialog
      status={[...PRODUCT_STEPS, ...SALE_STEPS]}
      title="Ainda não disponível"
      cancelText={isPaymentNext ? 'Voltar ao pagamento' : 'Voltar aos produtos'}
      onCancel={goBack}
    >
      {step && <strong>{step}</strong>}
      <p>Esta etapa da venda ainda não está disponível neste caixa.</p>
    </StatusDialog>
  )
}
