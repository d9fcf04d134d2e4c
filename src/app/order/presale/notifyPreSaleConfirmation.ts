import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import { describePreSaleFailure, reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { keepKitchenOrder } from '@/order/production/kitchenOrders'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { getPreSaleType } from '@/order/rules/preSaleBill'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import type { PreSale } from '@/type/SceneSale'
import { awaitLineChanges, LONG_NOTICE_MS } from './preSaleProducts'

/** The order is complete: the Portal has its new items printed in the kitchen. */
export function notifyPreSaleConfirmation(): AppThunk<Promise<void>> {
  return runSaleCommand(
    async (dispatch, getState) => {
      const { selectedPreSale: preSale } = getState().SceneSale
      const confirm = async ({ idpresale }: PreSale) => {
        await dispatch(awaitLineChanges())
        await postPreSaleChange('/presale/notify-confirmation', { idpresale })
      }
      try {
        if (preSale) await dispatch(awaitPortal(() => confirm(preSale)))
      } catch (error) {
        reportPreSaleFailure('Erro ao notificar confirmação da pré-venda', error)
        const { ofTheTerm } = getPreSaleWords(getState().HelperSettings.presale.term)
        const items = `os itens gravados ${ofTheTerm} ${preSale?.identificator}`
        const isRefused = getHttpStatus(error) !== null
        if (preSale && !isRefused) await confirmLater(preSale)
        const hint = isRefused
          ? `A cozinha pode não ter recebido ${items}. Abra de novo e toque em "Concluir".`
          : `A cozinha recebe ${items} se a conexão voltar em 30 minutos. Depois disso, toque de novo em "Concluir".`
        showFastMessage(`${describePreSaleFailure(error)}<br>${escapeHtml(hint)}`, 'danger', LONG_NOTICE_MS)
      }
      await dispatch(resetSaleState())
    },
    { joinAs: 'notifyPreSaleConfirmation', locks: true },
  )
}

function confirmLater(preSale: PreSale): Promise<void> {
  const { idpresale } = preSale
  const presaletype = getPreSaleType(preSale)
  const order = { idpresale, presaletype, needsConfirmation: true, newLines: [], lacksLines: false }
  return keepKitchenOrder({ iddocument: null, preSale: order })
}
