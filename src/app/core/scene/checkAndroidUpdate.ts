import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'

/** Outside the installed desktop program a new version comes with the page or the app store: there is nothing to do. */
export function checkAndroidUpdate(manual = false): AppThunk {
  return () => {
    if (manual) showFastMessage('A atualização deste equipamento é feita pela loja de aplicativos.', 'info')
  }
}
