/*
 * Turns the commands that the card library sends, step by step, into answers, and builds up one
 * result on the way. Each step goes to `answer` in the order received, and the text it returns
 * travels with the next step. Some questions are settled from the options that the caller gave,
 * the others go to the prompts; data and messages answer an empty text. The menu title and the
 * result carry over between steps, so each function needs its own conversation.
 */
import { removeAccents } from '@/helper/Function/text'
import type { TefCardResult } from '@/tef/TefCardResult'
import type { FiscalRecord } from './fiscalRecords'
import type { MenuOption, SiTefPrompts } from './SiTefPrompts'

export const SITEF_FUNCTION = {
  anyCard: 0,
  debit: 2,
  credit: 3,
  menu: 110,
  pix: 122,
  pending: 130,
  reversal: 200,
  pinPad: 789,
} as const

/** The library waits for the customer or the server, and may be interrupted. */
export const WAIT_COMMAND = 23

export interface SiTefStep {
  retorno: number
  comando: number
  tipoCampo: number
  valor: string
}

/** What the terminal knows already, so that the operator isn't asked for it. */
export interface SiTefOptions {
  transactionData: FiscalRecord
  pinpadDataRequest?: { code: string; minLength: number; maxLength: number; timeout: number }
  standaloneOperation?: boolean
  paramAdic?: string
  somenteAVista?: boolean
  parcelas?: number
  /** Of a reversal: the type, amount, date ("DDMMYYYY") and NSU of the payment. */
  metodo?: string
  valor?: string
  data?: string
  documento?: string
}

export interface SiTefResult extends TefCardResult {
  pendingTransactions?: FiscalRecord[]
  pinpadData?: string
  pinpadDataFieldType?: number
  fields?: Record<number, string>
}

const TEXT_FIELDS = {
  100: 'card_modality',
  121: 'customer_print',
  122: 'store_print',
  134: 'card_nsu',
  135: 'card_authorization_code',
  136: 'card_bin',
} as const
const PINPAD_FIELDS = { 2967: 'code', 2968: 'minLength', 2969: 'maxLength', 2970: 'timeout' } as const
const PASSWORD_FIELD = 500

const REVERSAL_OPTIONS: Record<string, string | undefined> = {
  'credit-card': 'cancelamento de cartao de credito',
  'debit-card': 'cancelamento de cartao de debito',
  pix: 'cancelamento carteira digital',
}

/** Answers the commands of one function, and gathers what they tell. */
export class SiTefConversation {
  readonly result: SiTefResult = {}
  #title = ''

  constructor(
    private readonly functionCode: number,
    private readonly options: SiTefOptions,
    private readonly prompts: SiTefPrompts,
  ) {}

  /** What goes to the library with the next step. */
  async answer({ comando, tipoCampo, valor }: SiTefStep): Promise<string> {
    // Questions return from inside the switch. Any other command, known or not, falls through to
    // the lines below and answers an empty text, so the conversation goes on.
    switch (comando) {
      case 20:
      case 22:
        return this.prompts.collectConfirmationFunction(valor, comando === 22)
      case 21:
        return this.#choose(readMenu(valor))
      case 29:
        return this.#getPinpadDataFieldValue(tipoCampo) ?? this.prompts.collectTextFunction(valor, false)
      case 30:
        return (
          this.#getKnownData(tipoCampo, valor) ?? this.prompts.collectTextFunction(valor, tipoCampo === PASSWORD_FIELD)
        )
      case 31:
      case 35:
      case 41:
        return this.prompts.collectTextFunction(valor, false)
      case 34:
        // Only field 146 takes the known amount; `||` lets an empty one fall through to the
        // operator.
        return (tipoCampo === 146 && this.options.valor) || this.prompts.collectMoneyFunction(valor)
    }
    if (comando === 0) this.#keep(tipoCampo, valor)
    // A menu arrives without its title, so the title is kept from the earlier command 4 until
    // command 14 clears it.
    if (comando === 4 || comando === 14) this.#title = comando === 4 ? valor : ''
    if (comando === 1 || comando === 3) this.prompts.messageFunction(valor)
    // An empty message still counts as one: the screen prompts keep the veil up, and restore it
    // after a question, until `end`.
    if (comando === 11 || comando === 13 || comando === 14) this.prompts.messageFunction('')
    return ''
  }

  #keep(type: number, value: string): void {
    const { result, options } = this
    if (value && options.pinpadDataRequest) Object.assign(result, { pinpadData: value, pinpadDataFieldType: type })
    if (value && options.standaloneOperation) result.fields = { ...result.fields, [type]: value }
    if (type in TEXT_FIELDS) result[TEXT_FIELDS[type as keyof typeof TEXT_FIELDS]] = value
    // Date and time come after the 160 that opened their transaction, so they belong to the last
    // one in the list; with none open they are dropped.
    const pending = result.pendingTransactions?.at(-1)
    switch (type) {
      case 105:
        // "20300215093005" becomes "15/02/2030" here and "09:30:05" below.
        result.card_receipt_date = `${value.slice(6, 8)}/${value.slice(4, 6)}/${value.slice(0, 4)}`
        result.card_receipt_time = `${value.slice(8, 10)}:${value.slice(10, 12)}:${value.slice(12, 14)}`
        break
      case 131: // the acquirer's code, for want of its name
        // Fills only a gap, so a name that field 156 gave first is not overwritten; a name that
        // comes later replaces the code.
        result.card_acquirer ||= value
        break
      case 156:
        result.card_institution_name = value
        if (value) result.card_acquirer = value
        break
      case 160:
        result.pendingTransactions ??= []
        result.pendingTransactions.push({ CupomFiscal: value, DataFiscal: '', HoraFiscal: '' })
        break
      case 163:
      case 164:
        if (pending) pending[type === 163 ? 'DataFiscal' : 'HoraFiscal'] = value
        break
      case 505:
        // Zero or text that is no number leaves the installments unset.
        if (Number(value) > 0) result.card_installments = Number(value)
    }
  }

  async #choose(options: MenuOption[]): Promise<string> {
    const wanted = this.#getWantedOption()
    // The key is looked up by the option's text, not its position. Without a match the operator
    // chooses.
    const found = wanted && options.find(({ text }) => compararTituloMensagem(text, wanted))
    return found ? found.key : this.prompts.collectOptionFunction(this.#title, options)
  }

  /**
   * The title decides which options apply. `somenteAVista` and debit win over `parcelas`; for
   * credit, 3 installments pick "parcelado pelo estabelecimento", 1 or none "a vista". Undefined
   * leaves the menu to the operator.
   */
  #getWantedOption(): string | undefined {
    const { metodo = '', somenteAVista, parcelas = 0 } = this.options
    if (compararTituloMensagem(this.#title, 'selecione o tipo de cancelamento')) return REVERSAL_OPTIONS[metodo]
    if (!compararTituloMensagem(this.#title, 'selecione a forma de pagamento')) return undefined
    if (somenteAVista || this.functionCode === SITEF_FUNCTION.debit) return 'a vista'
    if (this.functionCode !== SITEF_FUNCTION.credit) return undefined
    return parcelas > 1 ? 'parcelado pelo estabelecimento' : 'a vista'
  }

  /**
   * Undefined means not known; a length of 0 is an answer and goes out as "0".
   */
  #getPinpadDataFieldValue(type: number): string | undefined {
    const request = this.options.pinpadDataRequest
    return request && type in PINPAD_FIELDS
      ? String(request[PINPAD_FIELDS[type as keyof typeof PINPAD_FIELDS]])
      : undefined
  }

  #getKnownData(type: number, prompt: string): string | undefined {
    const { data, documento, parcelas } = this.options
    if (type === 515 && data) return data
    if (type === 516 && documento) return documento
    // Installments are recognised by the wording of the question, not by its field type.
    if (parcelas && compararTituloMensagem(prompt, 'forneca o numero de parcelas')) return String(parcelas)
    return this.#getPinpadDataFieldValue(type)
  }
}

function readMenu(menu: string): MenuOption[] {
  // "1:A vista;2:Parcelado;" gives two options: the empty part after the last semicolon has no key
  // and is dropped.
  return menu.split(';').flatMap(part => {
    const [key, text = ''] = part.split(':')
    return key ? [{ key, text }] : []
  })
}

/** Accents, case, blanks and punctuation differ from one version of the library to the next. */
function compararTituloMensagem(one: string, other: string): boolean {
  // Both sides are reduced alike, so "A Vista." and "a vista" become "avista". The whole text must
  // match: a longer one that merely contains the words does not.
  const plain = (text: string) => removeAccents(text.replace(/[\s.\-/:()[\]{}ºª°]/g, '')).toLowerCase()
  return plain(one) === plain(other)
}
