import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { sleep } from '@/helper/Function/sleep'
import { waitForMercafacilStart } from '@/payment/club/mercafacil/mercafacilTransaction'
import { isOperatorAsked } from '@/payment/club/mercafacil/showClubMessage'
import { isSaleKept } from '@/sale/engine/payment/saleBeforePromotions'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { getStatusPrompt } from '@/sale/state/getStatusPrompt'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { perUnit } from '@/sale/totals/perUnit'
import { getLineNetCents, toCents } from '@/sale/totals/splitCents'
import { addPromotionName, spreadPromotionValue } from '@/sale/totals/spreadPromotionValue'
import type { ClubTalk, MercafacilBenefit } from '@/type/clubs'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

/** Mercafacil may answer later, while the operator goes on. Its benefit is given once, to the cart it was asked for. */

/** One way to the payment: the cart that the club was sent, and its answer until the sale can take it. */
interface Round extends ClubTalk {
  cart: string
  benefit: MercafacilBenefit | null
  /** Ends with the talk, and with the benefit. */
  end: Promise<void>
}

/** So long without a word from the club, and the sale goes on. */
const CLUB_LIMIT_MS = 2000
const LOOK_AGAIN_MS = 50
/** Who sees nothing happen for longer does it again. */
const SILENT_WAIT_MS = 500
/** What the operator reads meanwhile, in place of the status's prompt. */
export const WAITING_FOR_CLUB = 'Aguarde: consultando o clube'

const getMemory = defineSaleMemory(() => ({ round: null as Round | null }))

/** This name stands on the lines, so that a presale paid in part gives it back before the club gives it anew. */
const PROMOTION_NAME = 'Mercafacil'

/** This id stands among the applied promotions once the club gave a discount; a budget hands it on to its sale. */
const CLUB_PROMOTION_ID = 'mercafacil'

const describeCart = ({ productList }: SceneSaleState) =>
  JSON.stringify(productList.flatMap(line => (line.cancelled ? [] : [line.internal_uuid, line.quantity, line.price])))

/** Sends the cart to the club. An answer to an earlier way to the payment no longer counts. */
export function preApplyMercafacil(): AppThunk {
  return (dispatch, getState) => {
    const round: Round = {
      cart: describeCart(getState().SceneSale),
      benefit: null,
      end: Promise.resolve(),
      isWaitedFor: false,
      heardAt: performance.now(),
      onReply: () => {
        round.heardAt = performance.now()
        void dispatch(waitForMercafacil())
      },
    }
    getMemory(getState).round = round
    round.end = dispatch(talkToMercafacil(round))
  }
}

function talkToMercafacil(round: Round): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    await dispatch(waitForMercafacilStart())
    const client = getState().HelperMercafacil.mercafacil
    if (!client || getMemory(getState).round !== round) return
    writeNativeLog('goToPaymentFunction: Executando Mercafacil')
    try {
      round.benefit = (await client.sendItemsToPreApply(round)) ?? null
      // The command that waits gives it: another one would wait for that.
      if (!round.isWaitedFor) void dispatch(grantMercafacilBenefit())
    } catch (error) {
      console.error('Falha na pré-aplicação do Mercafacil:', error)
    }
  }
}

/**
 * Who pays by heart hears what the club says and asks, and gets what it gives: his keys wait for the end of the talk, but
 * not for a silent club.
 */
export function waitForMercafacil(): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { round } = getMemory(getState)
    if (!round || round.isWaitedFor) return
    round.isWaitedFor = true
    let isOver = false
    const end = round.end.then(() => {
      isOver = true
    })
    const isSilent = () => !isOperatorAsked(getState()) && performance.now() - round.heardAt > CLUB_LIMIT_MS
    let startedAt = performance.now()
    while (!isOver && !isSilent()) {
      const isChoosing = getState().SceneSale.saleStatus === STATUS_WAITING_PAYMENT_METHOD
      if (!isChoosing || isOperatorAsked(getState())) startedAt = performance.now()
      dispatch(showWaiting(performance.now() - startedAt > SILENT_WAIT_MS))
      await Promise.race([end, sleep(LOOK_AGAIN_MS)])
    }
    dispatch(showWaiting(false))
    round.isWaitedFor = false
    await dispatch(grantMercafacilBenefit())
  })
}

/** Says that the till waits for the club, or puts the status's own prompt back. */
function showWaiting(isWaiting: boolean): AppThunk {
  return (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    if (isWaiting === (sale.interactiveMachine === WAITING_FOR_CLUB)) return
    const interactiveMachine = isWaiting ? WAITING_FOR_CLUB : getStatusPrompt(sale.saleStatus, sale)
    dispatch(updateSaleReducer({ interactiveMachine }))
  }
}

/** Gives the sale the benefit that waits for it, if it stands at the payment methods: never during a payment's entry. */
export function grantMercafacilBenefit(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (getMemory(getState).round?.benefit) await dispatch(runSaleCommand(grantInTurn()))
  }
}

function grantInTurn(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const cashbackMethod = await findCashbackMethod(getState())
    const { round } = getMemory(getState)
    const { SceneSale: sale } = getState()
    if (!round?.benefit || sale.saleStatus !== STATUS_WAITING_PAYMENT_METHOD || sale.totalRemaining <= 0) return
    const { benefit } = round
    round.benefit = null
    if (round.cart !== describeCart(sale) || !dispatch(isSaleKept())) return
    dispatch(updateSaleReducer({ customerFidelity: benefit.isLoyal }))
    if (!benefit.isLoyal) return

    const isQuoted = sale.promotionApplyedIds.includes(CLUB_PROMOTION_ID)
    const productList = discountLines(sale, isQuoted ? withoutQuotedDiscounts(sale, benefit) : benefit)
    const isGiven = productList.some((line, index) => line.total_promotion !== sale.productList[index]?.total_promotion)
    const promotionApplyedIds = [...sale.promotionApplyedIds, ...(isGiven && !isQuoted ? [CLUB_PROMOTION_ID] : [])]
    dispatch(updateSaleReducer({ productList, promotionApplyedIds }))
    const { paymentList, totalRemaining } = getState().SceneSale
    const value = Math.min(toCents(benefit.cashback), toCents(totalRemaining)) / 100
    if (!cashbackMethod || value <= 0) return
    const { idpaymentmethod, name } = cashbackMethod
    // A billed budget and a presale that was paid in part bring their payments along.
    if (paymentList.some(payment => payment.idpaymentmethod === idpaymentmethod)) return
    const type = cashbackMethod.type ?? 'cashback'
    const payment = { idpaymentmethod, name, type, value, received: value, change: 0, installments: 1 }
    dispatch(updateSaleReducer({ paymentList: [...paymentList, payment] }))
    if (getState().SceneSale.totalRemaining > 0) return
    // An amount that is typed by heart would be the next customer's first product.
    dispatch(dialogShow({ title: 'Clube de promoções', text: 'O cashback do cliente paga a venda inteira.' }))
  }
}

async function findCashbackMethod({ HelperSettings }: AppState) {
  const id = HelperSettings.mercafacil?.idpaymentmethodCashback
  return id ? db.paymentmethod.get(String(id)) : undefined
}

/** A billed budget had the club's discount already: only lines whose units no promotion has used up may get one. */
function withoutQuotedDiscounts({ productList }: SceneSaleState, benefit: MercafacilBenefit): MercafacilBenefit {
  const lineDiscounts = productList
    .filter(line => !line.cancelled)
    .map((line, index) => ((line.promotion_applied ?? 0) >= line.quantity ? 0 : (benefit.lineDiscounts[index] ?? 0)))
  return { ...benefit, saleDiscount: 0, lineDiscounts: benefit.saleDiscount > 0 ? [] : lineDiscounts }
}

/** At least a cent of what remains stays due: what has been paid already must not turn into change. */
function discountLines({ productList, totalRemaining }: SceneSaleState, benefit: MercafacilBenefit): SaleProduct[] {
  if (benefit.saleDiscount > 0) {
    return spreadPromotionValue({ productList, totalFinal: totalRemaining }, benefit.saleDiscount, PROMOTION_NAME)
      .productList
  }
  const discounts = [...benefit.lineDiscounts]
  let room = toCents(totalRemaining) - 1
  return productList.map(line => {
    const cents = line.cancelled ? 0 : Math.min(toCents(discounts.shift()), getLineNetCents(line), room)
    if (cents <= 0) return line
    room -= cents
    const total = (toCents(line.total_promotion) + cents) / 100
    return {
      ...line,
      total_promotion: total,
      unit_promotion: perUnit(total, line.quantity),
      applied_promotions: addPromotionName(line, PROMOTION_NAME),
    }
  })
}
