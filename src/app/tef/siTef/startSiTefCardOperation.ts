/*
 * Carries out one card function outside the sale, from settling its predecessor to its own
 * confirmation, all under the exclusive SiTef lock. Its fiscal record is stored before the library
 * is asked, so that a later call still finds an operation that was cut short.
 */
import type { AppDispatch, AppState } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { isDesktopShell } from '@/helper/Function/platform'
import { reportError } from '@/helper/Function/report/reportError'
import { TefError } from '@/tef/TefCardResult'
import { createFiscalRecord, lerRegistroOperacaoAvulsa, STANDALONE_RECORD_KEY, storeRecord } from './fiscalRecords'
import { createSiTefClient } from './SiTefClient'
import type { SiTefResult } from './SiTefConversation'
import { runWithSiTefLock } from './siTefLock'

/** A function that belongs to no sale: it is confirmed as soon as it ends well, and undone otherwise. */
export async function startSiTefCardOperation(
  state: AppState,
  dispatch: AppDispatch,
  functionCode: number,
  value = '',
): Promise<SiTefResult> {
  if (!isDesktopShell()) throw new TefError('As operações de cartão só estão disponíveis no SiTef para Windows.')
  return runWithSiTefLock(async () => {
    const client = await createSiTefClient(state, dispatch)
    await client.finalizarOperacaoAvulsaPendente()
    // A record that is still there was not settled. Going on would overwrite it, as the new one is
    // stored under the same key.
    if (lerRegistroOperacaoAvulsa()) {
      throw new TefError(
        'Há uma operação de cartão anterior pendente de estorno no TEF. Tente novamente; se persistir, acione o suporte.',
      )
    }
    const transactionData = createFiscalRecord()
    await storeRecord(STANDALONE_RECORD_KEY, transactionData)
    const result = await client
      .iniciaFuncaoSiTefInterativo(functionCode, value, { transactionData, standaloneOperation: true })
      .catch(async error => {
        // The first error is thrown on only after this attempt; if the attempt itself rejects, its
        // error takes that place.
        await client.finalizarOperacaoAvulsaPendente()
        throw error
      })
    // The card is authorized by now, so this must not look like a plain failure that invites a
    // second try. The report keeps the fiscal data.
    await client.finalizarRegistroOperacaoAvulsa(true).catch(error => {
      reportError(
        'high',
        'tef',
        `Operação avulsa de cartão autorizada, mas a confirmação foi recusada pela CliSiTef.\nDados fiscais: ${JSON.stringify(transactionData)}\nErro: ${getErrorMessage(error)}`,
      )
      throw new TefError(
        'A operação foi autorizada, mas o TEF não confirmou a conclusão. Não entregue o comprovante ao cliente e acione o suporte antes de repetir a operação.',
      )
    })
    return result
  })
}
