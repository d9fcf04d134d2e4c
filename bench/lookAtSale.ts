import type { AppState } from '../src/app/core/store'
import type { Terminal } from '../test/terminal'

/** The sale as its operator has it in view. */
export type SaleInView = {
  status: string | null
  attempt: string | null
  iddocument: string | null
  /** One name for each line and payment. */
  entries: string[]
  lines: number
  payments: number
  total: number
  /** What the customer handed over in each cash payment, in cents. */
  cash: number[]
  /** The provider's charge whose code is on the screen. */
  pixCharge: string | null
  /** As the customer reads it; null until it is shown. */
  change: string | null
  dialog: string | null
  /** The title of the dialog that stands in front, and all it says. */
  question: { title: string; text: string } | null
  isBusy: boolean
  isUnpaid: boolean
  /** The chosen payment method. */
  method: string | null
  /** It is charged on the card machine. */
  isCard: boolean
  /** NSUs of the charges that a dialog tells the operator to look into. */
  pendingCards: string[]
}

export function lookAtSale(terminal: Terminal): Promise<SaleInView> {
  return terminal.evaluate(() => {
    const { getState } = window as unknown as { getState: () => AppState }
    const { SceneSale: sale, HelperDialog, HelperLoading } = getState()
    return {
      status: sale.saleStatus,
      attempt: sale.saleAttemptId,
      iddocument: sale.idDocument,
      entries: [
        ...sale.productList.map(line => `item ${line.internal_uuid}`),
        ...sale.paymentList.map(
          (payment, index) => `pagamento ${index + 1} de R$ ${payment.received} (${payment.tefmodel ?? 'caixa'})`,
        ),
      ],
      lines: sale.productList.length,
      payments: sale.paymentList.length,
      total: sale.totalFinal,
      cash: sale.paymentList.filter(({ type }) => type === 'cash').map(({ received }) => Math.round(received * 100)),
      pixCharge: sale.paymentQrCodeId,
      change: document.querySelector('.paymentChangeValue')?.textContent ?? null,
      dialog: HelperDialog.dialogs.at(-1)?.title ?? null,
      question: HelperDialog.dialogs[0]
        ? { title: HelperDialog.dialogs[0].title ?? '', text: HelperDialog.dialogs[0].text ?? '' }
        : null,
      isUnpaid: sale.totalRemaining > 0,
      method: sale.paymentMethodList[sale.selectedPaymentMethodIndex ?? -1]?.idpaymentmethod ?? null,
      isCard: Boolean(sale.paymentMethodList[sale.selectedPaymentMethodIndex ?? -1]?.tefmodel),
      pendingCards: HelperDialog.dialogs.flatMap(({ text }) => /NSU:? (\d+)/.exec(text ?? '')?.[1] ?? []),
      isBusy: sale.loading || HelperLoading.show,
    }
  })
}
