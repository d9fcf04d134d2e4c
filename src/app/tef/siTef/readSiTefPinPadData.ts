/*
 * Lets the customer type a document number or a password on the PinPad, and answers at once with a
 * promise and a way to cancel it. The reading waits for its turn among the SiTef operations of the
 * sale, checks that a PinPad is there, and runs one interactive function under a fiscal record of
 * its own. That record is finalized whether the reading succeeds or fails.
 */
import type { AppDispatch, AppState } from '@/core/store'
import { TefError } from '@/tef/TefCardResult'
import type { TefPinPadReading } from '@/tef/tefOperation'
import { createFiscalRecord } from './fiscalRecords'
import { SiTefClient } from './SiTefClient'
import { SITEF_FUNCTION } from './SiTefConversation'
import { createSilentPrompts } from './SiTefPrompts'
import { runWithSiTefSaleLock } from './siTefLock'

export type PinPadField = keyof typeof READINGS

const READINGS = {
  cpf: {
    request: { code: '7', minLength: 11, maxLength: 14, timeout: 30 },
    unexpected: 'Comando inesperado durante a captura de CPF/CNPJ no PinPad.',
    cancelled: 'Captura de CPF/CNPJ no PinPad cancelada.',
    empty: 'Nenhum CPF/CNPJ capturado no PinPad.',
  },
  pin: {
    request: { code: 'C', minLength: 4, maxLength: 12, timeout: 30 },
    unexpected: 'Comando inesperado durante a captura da senha no PinPad.',
    cancelled: 'Captura da senha no PinPad cancelada.',
    empty: 'Nenhuma senha capturada no PinPad.',
  },
}

/** Lets the customer type on the PinPad; the screen shows nothing of it. */
export function readSiTefPinPadData(state: AppState, dispatch: AppDispatch, field: PinPadField): TefPinPadReading {
  const { request, unexpected, cancelled, empty } = READINGS[field]
  const client = new SiTefClient(state, dispatch, createSilentPrompts(unexpected))
  let isCancelled = false
  // Catches a cancel that arrives while the task still queues or configures: the next check throws
  // before the PinPad is asked.
  const stopIfCancelled = () => {
    if (isCancelled) throw new TefError(cancelled)
  }

  // With 'keep' the reading runs inside a lock that the sale already holds and begins no hold of
  // its own.
  const promise = runWithSiTefSaleLock(async () => {
    stopIfCancelled()
    await client.configure()
    stopIfCancelled()
    if (!(await client.verificaPinPadOnline())) throw new TefError('Não há um PinPad operacional conectado.')
    const transactionData = createFiscalRecord()
    try {
      const options = { transactionData, pinpadDataRequest: request }
      const { pinpadData = '' } = await client.iniciaFuncaoSiTefInterativo(SITEF_FUNCTION.pinPad, '', options)
      // An answer without data becomes '' and fails here. Only the range counts: for `cpf`, 10
      // digits fail, and 12 pass like 11 or 14.
      if (!new RegExp(`^\\d{${request.minLength},${request.maxLength}}$`).test(pinpadData)) throw new TefError(empty)
      return pinpadData
    } finally {
      // A failed finalization is only logged, so that it replaces neither the reading nor the
      // error already on its way.
      await client
        .finalizaFuncaoSiTefInterativo(true, transactionData)
        .catch(error => console.error('Falha ao finalizar a captura', error))
    }
  }, 'keep')

  return {
    promise,
    cancel() {
      isCancelled = true
      client.requestCancel()
    },
  }
}
