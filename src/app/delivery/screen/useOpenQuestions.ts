import { useEffect } from 'react'
import { appHistory } from '@/core/history'
import { useAppState } from '@/core/store'
import type { MarketplaceIntegration } from '@/delivery/order/MarketplaceIntegration'

/** Asks what had to wait as soon as a sale is over, and at each change of scene: somebody may have logged in or out. */
export function useOpenQuestions<Integration extends MarketplaceIntegration>(
  integration: Integration | null,
  ask: (integration: Integration) => Promise<void>,
): void {
  const isSaleOpen = useAppState(state => state.SceneSale.saleInitialized)
  useEffect(() => {
    if (!integration || isSaleOpen) return undefined
    const askWhatWaited = () => void (integration.questions.needRound() && ask(integration))
    askWhatWaited()
    return appHistory.listen(askWhatWaited)
  }, [integration, isSaleOpen, ask])
}
