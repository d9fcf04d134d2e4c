import { useEffect } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { loadCategoryList } from '@/sale/engine/list/categories'

/** Has the categories at hand before anybody sees them: who knows the way by heart touches one at once. */
export function useCategories() {
  const dispatch = useAppDispatch()
  const saleModel = useAppState(state => state.HelperSettings.general.saleModel)
  const isDownloading = useAppState(state => state.HelperSynchronizer.synchronizingProduct)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each model has categories of its own, a download brings new ones
  useEffect(() => {
    void dispatch(loadCategoryList())
  }, [dispatch, saleModel, isDownloading])
}
