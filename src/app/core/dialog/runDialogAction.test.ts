import { expect, test, vi } from 'vitest'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { runDialogAction } from './runDialogAction'

vi.mock('@/core/notice/showFastMessage', () => ({ showFastMessage: vi.fn() }))
vi.mock('@/helper/Function/report/reportError', () => ({ reportCaughtError: vi.fn() }))

test('why a button did nothing is read as it was written', async () => {
  runDialogAction(() => Promise.reject(new Error('Sem resposta de <caixa 2>')))
  await expect.poll(() => showFastMessage).toHaveBeenCalledWith('Sem resposta de &lt;caixa 2&gt;', 'error', 5000)
})
