/*
 * Warns, while the presales shown come from the local cache, that they may be out of date, and
 * otherwise renders nothing.
 */
import { Alert } from '@/core/kit/Alert'
import { useAppState } from '@/core/store'

export function OfflinePreSalesNotice() {
  const isFromCache = useAppState(state => state.SceneSale.preSaleCacheOffline)
  if (!isFromCache) return null
  return (
    <Alert color="warning" className="OfflinePreSalesNotice">
      Sem conexão — exibindo comandas salvas localmente, que podem estar desatualizadas
    </Alert>
  )
}
