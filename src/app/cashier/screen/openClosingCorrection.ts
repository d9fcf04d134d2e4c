import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'

/** The amounts of a closing can't be corrected here yet: the Portal does it. */
export function openClosingCorrection(): AppThunk {
  return dialogShow({
    title: 'Corrigir fechamento',
    text: 'Este terminal ainda não corrige fechamentos. Peça a correção ao responsável pelo Portal.',
  })
}
