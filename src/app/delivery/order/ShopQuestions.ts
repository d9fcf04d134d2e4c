import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogRemove } from '@/core/slices/dialogQueue'
import type { DialogButton } from '@/core/slices/HelperDialog'
import { playSound } from '@/helper/Function/playSound'
import { logFailure } from '@/helper/Function/report/logFailure'
import { getCurrentRoute } from '@/helper/Function/screen'
import type { MarketplaceIntegration } from './MarketplaceIntegration'

const NOTICE_MS = 10_000
/** The marketplaces give up an order that nobody has confirmed for five or eight minutes. */
const ASK_AGAIN_MS = 2 * 60_000

/** What only the store can answer about an order. */
export interface ShopQuestion {
  /** One for each order and matter. */
  key: string
  title: string
  text: string
  buttons: DialogButton[]
  /** Told while the question itself has to wait. Markup. */
  notice?: string
  /** Nothing runs out while it stands open: who closed it is not asked again. */
  canWait?: boolean
}

/**
 * The questions of a marketplace's orders. Each waits until an operator is there and no customer's sale is open, and leaves
 * when its order needs no answer any more. It comes again when the answer did not get through, and a while after it was
 * closed without one, but not over the list that shows the order.
 */
export class ShopQuestions {
  /** A question was held back, or may have been before the start. */
  private hasWaiting = true
  /** The questions that the operator saw, by their key, each with the buttons by which its dialog is known. */
  private readonly asked = new Map<string, DialogButton[]>()
  private readonly noticed = new Set<string>()
  private lastRound = Promise.resolve()

  constructor(private readonly integration: MarketplaceIntegration) {}

  /** Whether the end of a sale, a login or a logout changes what is to be asked. */
  needRound(): boolean {
    return this.hasWaiting || (this.asked.size > 0 && !this.integration.isOperatorPresent())
  }

  /** Compares what is asked with what is open. One round at a time: a slower one would ask what was just answered. */
  ask(readOpen: () => Promise<ShopQuestion[]>): Promise<void> {
    this.lastRound = this.lastRound
      .then(readOpen)
      .then(open => this.compare(open))
      .catch(error => logFailure('As perguntas sobre os pedidos não foram feitas:', error))
    return this.lastRound
  }

  private compare(open: readonly ShopQuestion[]): void {
    const { dispatch, getState } = this.integration
    const isOperatorPresent = this.integration.isOperatorPresent()
    const mayStay = new Set(isOperatorPresent ? open.map(({ key }) => key) : [])
    for (const [key, buttons] of this.asked) {
      if (mayStay.has(key)) continue
      const shown = getState().HelperDialog.dialogs.find(dialog => dialog.buttons === buttons)
      dispatch(dialogRemove(shown?.dialogId))
      this.asked.delete(key)
    }
    const isFree = isOperatorPresent && !getState().SceneSale.saleInitialized
    const unasked = open.filter(({ key }) => !this.asked.has(key))
    for (const question of unasked) {
      if (isFree) this.show(question)
      else this.giveNotice(question)
    }
    this.hasWaiting = !isFree && unasked.length > 0
  }

  private show({ key, title, text, buttons: answers, canWait }: ShopQuestion): void {
    const reopen = () => {
      if (this.asked.get(key) === buttons) this.asked.delete(key)
    }
    const reopenLater = () => {
      setTimeout(() => {
        const isListed = getCurrentRoute() === this.integration.managerScene
        if (isListed && this.asked.has(key)) reopenLater()
        else reopen()
      }, ASK_AGAIN_MS)
    }
    const buttons: DialogButton[] = answers.map(({ onClick, ...button }) => ({
      ...button,
      onClick: async () => {
        try {
          await onClick?.()
          if (!canWait) reopenLater()
        } catch (error) {
          reopen()
          throw error
        }
      },
    }))
    this.asked.set(key, buttons)
    this.integration.dialog({ title, text, buttons })
  }

  private giveNotice({ key, notice }: ShopQuestion): void {
    if (this.noticed.has(key)) return
    this.noticed.add(key)
    playSound('notificationLong')
    if (notice) showFastMessage(notice, 'warning', NOTICE_MS)
  }
}
