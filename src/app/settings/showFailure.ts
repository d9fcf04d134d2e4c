import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { escapeHtml } from '@/helper/Function/text'

/** Shows a device's failure in its own words. Of all marks only its line breaks are drawn. */
export function showFailure(error: unknown): AppThunk {
  const text = getErrorMessage(error)
    .split(/<br\s*\/?>|\n/)
    .map(escapeHtml)
    .join('<br>')
  return dialogShow({ title: 'Houve uma falha', text })
}
