import { hasHandRested } from '@/core/keyboard/keyRoad'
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
import type { ClubTalk, MercafacilBenefit, MercafacilTransaction } from '@/type/clubs'
import type { SaleProduct } from '@/type/SaleProduct'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { ApplyAnswer, type ClubResponse, MessageAnswer, StartAnswer } from './mercafacilAnswers'
import { addFinalized, addPending, isFinalized, type PendingCall, removePending } from './mercafacilStorage'
import { isOperatorAsked, isOperatorFree, showClubMessage } from './showClubMessage'

const FAILURES = {
  start: 'Houve uma falha ao iniciar a transação com o Mercafacil.',
  'pre-apply': 'Houve uma falha ao pré-aprovar carrinho com o Mercafacil.',
  apply: 'Houve uma falha ao requisitar promoções com o Mercafacil.',
  message: 'Houve uma falha ao enviar mensagem de resposta ao Mercafacil.',
  confirm: 'Houve uma falha ao confimar a transação com o Mercafacil.',
  cancel: 'Houve uma falha ao cancelar a transação com o Mercafacil.',
}

const LOOK_AGAIN_MS = 200

/** One transaction at Mercafacil. It belongs to one sale, and shows nothing once that sale has ended. */
export class MercafacilClient implements MercafacilTransaction {
  printerLines: unknown[] = []
  /** A sale that was stored, or is being confirmed, is never cancelled at the club. */
  private isPurchase = false
  /** The store keeps this object, and its state goes into reports: the token stays out of sight. */
  readonly #isSameSale: () => boolean
  readonly #club: { serverUrl: string; token: string; terminalNumber: string }
  /** The talks whose messages wait for the operator, in their turn. The sale's beginning has none. */
  readonly #waiting: { talk?: ClubTalk }[] = []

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

  async sendItemsToPreApply(talk: ClubTalk): Promise<MercafacilBenefit | undefined> {
    const items = this.getState().SceneSale.productList.flatMap(line => (line.cancelled ? [] : describeItem(line)))
    const answer = readClubAnswer(MessageAnswer, await this.send('pre-apply', { origin: 'pdv', items }))
    if (!(await this.showInTurn(answer, talk)) || !this.isSaleOnScreen()) return undefined
    return this.inBackground('Erro ao requisitar promoções do Mercafacil', this.requestPromotions())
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
      if (isRecord(data)) void this.showMessage(readClubAnswer(MessageAnswer, data))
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

  /**
   * A message waits until the operator is asked nothing else. A sale that has been paid meanwhile gets none. The oldest comes
   * first, since it asks for the customer, and so does what follows a reply. Answers whether the sale may have its benefit.
   */
  private async showInTurn(answer: MessageAnswer, talk?: ClubTalk, isFollowing = false): Promise<boolean> {
    if (talk) talk.heardAt = performance.now()
    if (answer.should_display_message && answer.message) {
      const isOpen = () => this.isSaleOnScreen() && !this.getState().SceneSale.idDocument
      let isFree = false
      let askedAt = performance.now()
      const turn = { talk }
      this.#waiting.splice(isFollowing ? 0 : this.#waiting.length, 0, turn)
      while (isOpen() && !isFree) {
        // A finger that waits behind a command comes first.
        await sleep(LOOK_AGAIN_MS)
        if (talk) talk.heardAt = performance.now()
        if (isOperatorAsked(this.getState())) askedAt = performance.now()
        // Who pays by heart would answer with the keys that choose how to pay.
        const isAtRest = hasHandRested(askedAt)
        const isWaitedFor = this.#waiting.some(other => other.talk?.isWaitedFor)
        const isReady = isOperatorFree(this.getState) ? isAtRest || !this.isInterrupting(talk) : isAtRest && isWaitedFor
        isFree = isReady && this.#waiting[0] === turn
      }
      this.#waiting.splice(this.#waiting.indexOf(turn), 1)
      if (!isOpen()) return false
    }
    return this.showMessage(answer, talk)
  }

  /** Nobody has asked for a message on the way to the payment. One that is late for the sale's beginning comes up there, too. */
  private isInterrupting(talk?: ClubTalk): boolean {
    const { saleStatus, idDocument } = this.getState().SceneSale
    return talk !== undefined || (saleStatus !== STATUS_WAITING_PRODUCT && !idDocument)
  }

  /** Shows the answer's message, if it has one, and those that follow its reply. */
  private async showMessage({ should_display_message, message }: MessageAnswer, talk?: ClubTalk): Promise<boolean> {
    if (!this.isSaleOnScreen()) return false
    if (!should_display_message || !message) return true
    return new Promise(resolve => {
      const end = (goesOn: boolean | Promise<boolean>) => {
        talk?.onReply()
        resolve(goesOn)
      }
      const reply = (response: ClubResponse, inputValue?: string) =>
        end(this.isSaleOnScreen() && this.replyMessage(response, inputValue, talk))
      this.dispatch(showClubMessage(message, { reply, end }, this.isInterrupting(talk)))
    })
  }

  private async replyMessage({ tag }: ClubResponse, inputValue?: string, talk?: ClubTalk): Promise<boolean> {
    const next = this.send('message', { input_value: inputValue ?? null, tag }).then(data =>
      this.showInTurn(readClubAnswer(MessageAnswer, data), talk, true),
    )
    return (await this.inBackground('Erro ao responder mensagem do Mercafacil', next)) ?? false
  }

  private async inBackground<Result>(failure: string, work: Promise<Result>): Promise<Result | undefined> {
    try {
      return await work
    } catch (error) {
      reportCaughtError('medium', 'mercafacil', `${failure}: ${getErrorMessage(error)}`, error)
      if (!this.isSaleOnScreen()) return undefined
      showFastMessage(
        'Clube de promoções indisponível no momento. A venda segue normalmente, sem a promoção.',
        'warning',
      )
    }
    return undefined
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
