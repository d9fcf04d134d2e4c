import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppDispatch, AppState } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { isRecord, safeStringify } from '@/helper/Function/json'
import { roundDecimals } from '@/helper/Function/numbers'
import { getAppVersion } from '@/helper/Function/platform'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { sleep } from '@/helper/Function/sleep'
import { callClub, getClubUrl, readClubAnswer } from '@/payment/club/callClub'
import { watchSale } from '@/sale/state/watchSale'
import type { MercafacilBenefit, MercafacilTransaction } from '@/type/clubs'
import type { SaleProduct } from '@/type/SaleProduct'
import { ApplyAnswer, type ClubResponse, MessageAnswer, StartAnswer } from './mercafacilAnswers'
import { addFinalized, addPending, isFinalized, type PendingCall, removePending } from './mercafacilStorage'
import { isOperatorFree, showClubMessage } from './showClubMessage'

const FAILURES = {
  start: 'Houve uma falha ao iniciar a transação com o Mercafacil.',
  'pre-apply': 'Houve uma falha ao pré-aprovar carrinho com o Mercafacil.',
  apply: 'Houve uma falha ao requisitar promoções com o Mercafacil.',
  message: 'Houve uma falha ao enviar mensagem de resposta ao Mercafacil.',
  confirm: 'Houve uma falha ao confimar a transação com o Mercafacil.',
  cancel: 'Houve uma falha ao cancelar a transação com o Mercafacil.',
}

const LOOK_AGAIN_MS = 200

const doNothing = () => {}

/** One transaction at Mercafacil. It belongs to one sale, and shows nothing once that sale has ended. */
export class MercafacilClient implements MercafacilTransaction {
  printerLines: unknown[] = []
  /** A sale that was stored, or is being confirmed, is never cancelled at the club. */
  private isPurchase = false
  /** The store keeps this object, and its state goes into reports: the token stays out of sight. */
  readonly #isSameSale: () => boolean
  readonly #club: { serverUrl: string; token: string; terminalNumber: string }

  /** With a `transactionId` it speaks for a sale of the past. */
  constructor(
    private readonly dispatch: AppDispatch,
    private readonly getState: () => AppState,
    public transactionId: string | null = null,
  ) {
    const { HelperSettings: settings } = getState()
    this.#isSameSale = transactionId ? () => false : watchSale(getState)
    this.#club = {
      serverUrl: settings.mercafacil?.serverUrl ?? '',
      token: settings.mercafacil?.token ?? '',
      terminalNumber: String(settings.general.terminalNumber ?? ''),
    }
  }

  isSaleOnScreen(): boolean {
    return this.#isSameSale()
  }

  async startTransaction(): Promise<void> {
    const context = { transaction_context: { document_no: this.getState().SceneSale.customerCpfCnpj } }
    const answer = readClubAnswer(StartAnswer, await this.service('start', context))
    this.transactionId = answer.transaction_id
    void this.showInTurn(answer)
  }

  async sendItemsToPreApply(onBenefit: (benefit: MercafacilBenefit) => Promise<void>): Promise<void> {
    const items = this.getState().SceneSale.productList.flatMap(line => (line.cancelled ? [] : describeItem(line)))
    const answer = readClubAnswer(MessageAnswer, await this.send('pre-apply', { origin: 'pdv', items }))
    const askForBenefit = () =>
      this.inBackground('Erro ao requisitar promoções do Mercafacil', this.requestPromotions().then(onBenefit))
    // The message waits until the operator is free, and his keys wait for this call.
    if (answer.should_display_message && answer.message) void this.showInTurn(answer, askForBenefit)
    else if (this.isSaleOnScreen()) await askForBenefit()
  }

  /** Before anything is sent: the reset that follows the sale must find this mark. */
  private markSaleAsFinalized(): void {
    this.isPurchase = true
    if (!this.transactionId) return
    addFinalized(this.transactionId)
    removePending({ transactionId: this.transactionId, method: 'cancelTransaction' })
  }

  async cancelTransaction(queue = true): Promise<boolean> {
    const { transactionId } = this
    if (!transactionId || this.isPurchase || isFinalized(transactionId)) return true
    return this.end({ transactionId, method: 'cancelTransaction' }, queue)
  }

  async confirmTransaction(queue = true): Promise<boolean> {
    const { transactionId } = this
    if (!transactionId) return true
    this.markSaleAsFinalized()
    return this.end({ transactionId, method: 'confirmTransaction' }, queue)
  }

  private async end(call: PendingCall, queue: boolean): Promise<boolean> {
    try {
      const data = await this.send(call.method === 'confirmTransaction' ? 'confirm' : 'cancel')
      // The club has taken the call, whatever else it says.
      if (isRecord(data)) this.showMessage(readClubAnswer(MessageAnswer, data))
      return true
    } catch (error) {
      console.error('Falha ao encerrar a transação no Mercafacil:', error)
      if (queue) addPending(call)
      return false
    }
  }

  private async requestPromotions(): Promise<MercafacilBenefit> {
    const answer = readClubAnswer(ApplyAnswer, await this.send('apply'))
    if (answer.printer_lines) this.printerLines = answer.printer_lines
    return {
      isLoyal: answer.loyalty,
      saleDiscount: answer.absolute,
      lineDiscounts: answer.items,
      cashback: answer.payment_discount,
    }
  }

  /** A message waits until the operator is asked nothing else. A sale that has been paid meanwhile gets none. */
  private async showInTurn(answer: MessageAnswer, goOn?: () => void): Promise<void> {
    if (answer.should_display_message && answer.message) {
      const isOpen = () => this.isSaleOnScreen() && !this.getState().SceneSale.idDocument
      // A finger that waits behind the way to the payment comes first.
      do await sleep(LOOK_AGAIN_MS)
      while (isOpen() && !isOperatorFree(this.getState))
      if (!isOpen()) return
    }
    this.showMessage(answer, goOn)
  }

  /** Shows the answer's message, if it has one; `goOn` follows the end of the conversation. */
  private showMessage(answer: MessageAnswer, goOn: () => void = doNothing): void {
    if (!this.isSaleOnScreen()) return
    if (!answer.should_display_message || !answer.message) {
      goOn()
      return
    }
    const reply = (response: ClubResponse, inputValue?: string) => {
      if (!this.isSaleOnScreen()) return
      this.inBackground('Erro ao responder mensagem do Mercafacil', this.replyMessage(response, inputValue, goOn))
    }
    this.dispatch(showClubMessage(answer.message, { reply, goOn: () => this.isSaleOnScreen() && goOn() }))
  }

  private async replyMessage({ tag }: ClubResponse, inputValue: string | undefined, goOn: () => void): Promise<void> {
    const data = await this.send('message', { input_value: inputValue ?? null, tag })
    await this.showInTurn(readClubAnswer(MessageAnswer, data), goOn)
  }

  private inBackground(failure: string, work: Promise<void>): Promise<void> {
    return work.catch(error => {
      reportCaughtError('medium', 'mercafacil', `${failure}: ${getErrorMessage(error)}`, error)
      if (!this.isSaleOnScreen()) return
      showFastMessage(
        'Clube de promoções indisponível no momento. A venda segue normalmente, sem a promoção.',
        'warning',
      )
    })
  }

  private send(call: keyof typeof FAILURES, body: object = {}): Promise<unknown> {
    return this.service(call, { transaction_id: this.transactionId, ...body })
  }

  private async service(call: keyof typeof FAILURES, body: object): Promise<unknown> {
    const { serverUrl, token, terminalNumber } = this.#club
    if (!serverUrl) throw new Error('O endereço do Mercafacil não está configurado.')
    const headers = {
      erp: 'marrowstead/quenvarpdv',
      'pdv-version': await getAppVersion(),
      'pdv-code': terminalNumber,
      Authorization: `Bearer ${token}`,
    }
    const { status, data } = await callClub(getClubUrl(serverUrl, `v2.2/transaction/${call}`), headers, body)
    if (status !== 200) throw new Error(`${FAILURES[call]}\n${safeStringify(data)}`, { cause: `http-${status}` })
    return data
  }
}

function describeItem(line: SaleProduct) {
  const adjustments = (line.total_surcharge ?? 0) - (line.total_promotion ?? 0) - (line.total_discount ?? 0)
  return {
    sku: line.product_plu,
    ean: line.product_ean,
    quantity: line.quantity,
    total_value: roundDecimals(line.price * line.quantity + adjustments, 2),
    packing_quantity: 1,
  }
}
