import { storage } from '@/core/storage'
import type { AppDispatch, AppState } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { formatNumber } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { TefError } from '@/tef/TefCardResult'
import { clearTefPendingOf } from '@/tef/tefPending'
import { chamadaCanal, takeStep } from './chamadaCanal'
import { tellUndoneCharges } from './discardSiTefRolledBackPayments'
import {
  type FiscalRecord,
  lerRegistroOperacaoAvulsa,
  readSaleRecord,
  SALE_RECORD_KEY,
  type SaleRecord,
  type SiTefCharge,
  STANDALONE_RECORD_KEY,
} from './fiscalRecords'
import { getSiTefCnpj } from './getSiTefCnpj'
import { SiTefCancellation } from './SiTefCancellation'
import {
  SITEF_FUNCTION,
  SiTefConversation,
  type SiTefOptions,
  type SiTefResult,
  WAIT_COMMAND,
} from './SiTefConversation'
import { createScreenPrompts } from './SiTefPrompts'
import { GOES_ON, getConfigurationMessage, validarRetornoInterativo } from './siTefMessages'

const ROUTINE_OPEN = -12
const CANCELLED = -2
const MOST_DRAINING_STEPS = 100

/** A configured client for one operation. Its caller holds the SiTef lock. */
export async function createSiTefClient(state: AppState, dispatch: AppDispatch): Promise<SiTefClient> {
  const client = new SiTefClient(state, dispatch)
  await client.configure()
  return client
}

/** One conversation with the card library, which lives in the shell. */
export class SiTefClient {
  #externalCancelRequested = false

  constructor(
    private readonly state: AppState,
    private readonly dispatch: AppDispatch,
    private readonly prompts = createScreenPrompts(dispatch),
  ) {}

  /**
   * Configures the library, and settles what earlier operations left: a routine that was not run to its end, a
   * confirmation or an undo.
   */
  async configure(): Promise<void> {
    await chamadaCanal('preparar').catch(error => {
      reportError('medium', 'tef', `Falha ao preparar a biblioteca do TEF: ${getErrorMessage(error)}`)
    })
    let code = await this.#sendConfiguration()
    if (code === ROUTINE_OPEN) {
      await this.#cancelarRotinaIterativaPendente()
      code = await this.#sendConfiguration()
    }
    if (code !== 0) throw new TefError(getConfigurationMessage(code))
    const record = readSaleRecord()
    if (record?.due) await this.confirmSaleRecord()
    else if (record?.abandoned) await this.#undoLeftRecord()
  }

  async #sendConfiguration(): Promise<number> {
    const { tef, general } = this.state.HelperSettings
    const code = await chamadaCanal('ConfiguraIntSiTefInterativoEx', {
      IPSiTef: tef.sitefAddress ?? '',
      IdLoja: String(tef.sitefCompanyId ?? '').padStart(8, '0'),
      IdTerminal: String(general.terminalNumber ?? '').padStart(8, '0'),
      CnpjLoja: onlyNumbers(getSiTefCnpj(this.state)),
    })
    return Number(code)
  }

  async #cancelarRotinaIterativaPendente(): Promise<void> {
    await this.#endRoutine()
    if (lerRegistroOperacaoAvulsa()) return this.finalizarOperacaoAvulsaPendente()
    await this.#undoLeftRecord()
  }

  async #endRoutine(): Promise<void> {
    for (let steps = 0; steps < MOST_DRAINING_STEPS; steps += 1) {
      if ((await takeStep('', '1')).retorno !== GOES_ON) return
    }
  }

  async #undoLeftRecord(): Promise<void> {
    await this.dispatch(tellUndoneCharges('ao encerrar uma operação interrompida', await this.undoSaleRecord()))
  }

  /** Runs one function to its end. One that the library finishes at its start answers an empty result. */
  async iniciaFuncaoSiTefInterativo(
    functionCode: number,
    value: number | string,
    options: SiTefOptions,
  ): Promise<SiTefResult> {
    const isReading = options.pinpadDataRequest !== undefined
    const cancellation = new SiTefCancellation(
      functionCode === SITEF_FUNCTION.pix,
      this.prompts.cancelCollectionFunction,
    )
    const stopListening = isReading ? null : cancellation.listen(this.dispatch)
    try {
      const { CupomFiscal, DataFiscal, HoraFiscal } = options.transactionData
      const code = await chamadaCanal('IniciaFuncaoSiTefInterativo', {
        Funcao: functionCode,
        Valor: formatNumber(value || 0),
        CupomFiscal,
        DataFiscal,
        HoraFiscal,
        ParamAdic: options.paramAdic,
      })
      const conversation = new SiTefConversation(functionCode, options, this.prompts)
      if (validarRetornoInterativo(Number(code)) === GOES_ON)
        await this.#continuaFuncaoSiTefInterativo(conversation, cancellation)
      return conversation.result
    } finally {
      stopListening?.()
      this.prompts.end()
    }
  }

  async #continuaFuncaoSiTefInterativo(
    conversation: SiTefConversation,
    cancellation: SiTefCancellation,
  ): Promise<void> {
    let answer = ''
    for (;;) {
      const continua = this.#externalCancelRequested ? '1' : cancellation.continua
      const step = await takeStep(continua === '-1' ? '' : answer, continua)
      if (step.retorno === CANCELLED && continua === '-1') {
        throw new TefError('Pagamento PIX cancelado pelo operador.', 'PIX_TRANSACTION_CANCELLED')
      }
      const isLast = validarRetornoInterativo(step.retorno) === 0
      if (isLast && cancellation.isPix) return
      cancellation.noteCommand(step.comando === WAIT_COMMAND)
      // A Pix that is being given up asks nothing more; it may still turn out paid, so its values are kept.
      const isSkipped = cancellation.continua === '-1' && step.comando !== 0
      answer = isSkipped ? '' : await conversation.answer(step).catch(error => this.#giveUp(error))
      if (isLast) return
    }
  }

  /**
   * A question that was given up leaves its function open, and the next configuration would undo the sale's other cards
   * with it. Ended here, it takes none along.
   */
  async #giveUp(error: unknown): Promise<never> {
    await this.#endRoutine()
    throw error
  }

  /** Gives the function up at its next step, whatever the library is doing. */
  requestCancel(): void {
    this.#externalCancelRequested = true
  }

  async verificaPinPadOnline(): Promise<boolean> {
    return (await chamadaCanal('KeepAlivePinPad')) === 1
  }

  async finalizaFuncaoSiTefInterativo(
    confirm: boolean,
    { CupomFiscal, DataFiscal, HoraFiscal }: FiscalRecord,
  ): Promise<void> {
    await chamadaCanal('FinalizaFuncaoSiTefInterativo', {
      Confirma: confirm ? '1' : '0',
      CupomFiscal,
      DataFiscal,
      HoraFiscal,
    })
  }

  /** Answers the charges that it confirmed. */
  async confirmSaleRecord(): Promise<SiTefCharge[]> {
    return this.#endSaleRecord(readSaleRecord(), true)
  }

  /** Answers the charges that it undid. Those of a stored sale are due: they stay, and wait for their confirmation. */
  async undoSaleRecord(): Promise<SiTefCharge[]> {
    const record = readSaleRecord()
    if (record?.due) return []
    const undone = await this.#endSaleRecord(record, false)
    for (const charge of undone) clearTefPendingOf(charge)
    return undone
  }

  async #endSaleRecord(record: SaleRecord | null, confirm: boolean): Promise<SiTefCharge[]> {
    if (!record) return []
    await this.finalizaFuncaoSiTefInterativo(confirm, record)
    storage.removeItem(SALE_RECORD_KEY)
    return record.charges
  }

  async finalizarRegistroOperacaoAvulsa(confirm: boolean): Promise<void> {
    const record = lerRegistroOperacaoAvulsa()
    if (record) await this.finalizaFuncaoSiTefInterativo(confirm, record)
    storage.removeItem(STANDALONE_RECORD_KEY)
  }

  /** Undoes a card operation that never ended; when that fails its record stays for the next try. */
  finalizarOperacaoAvulsaPendente(): Promise<void> {
    return this.finalizarRegistroOperacaoAvulsa(false).catch(error =>
      console.error('Falha ao finalizar; registro mantido para recuperação', error),
    )
  }
}
