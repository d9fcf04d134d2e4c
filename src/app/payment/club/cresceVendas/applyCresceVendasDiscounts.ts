/*
 * Asks the club for the customer's discounts and puts them on the sale in progress. The sale's
 * lines go out in one request under the veil, and from the checked answer whatever the sale's
 * budget already had is taken out before the rest is given, first product by product and then on
 * the total. A failed request comes back to the operator as a question, and each retry is built
 * from the state of that moment. The sale is watched throughout the asking, so an answer that
 * arrives after its end is dropped.
 */
import * as v from 'valibot'
import { hasHandRested } from '@/core/keyboard/keyRoad'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { parseJson } from '@/helper/Function/json'
import { formatMoney } from '@/helper/Function/numbers'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { ClubAmount, readClubAnswer } from '@/payment/club/callClub'
import { giveKeptDiscount } from '@/payment/pricing/giveKeptDiscount'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import type { CresceVendasDiscounts } from '@/type/clubs'
import { cresceVendasService } from './cresceVendasService'
import { describeClubItem } from './describeClubItem'
import { findClubLine } from './findClubLine'

/**
 * A code may come as text or as a number, so it is turned into text wherever it is compared: 7891
 * and '7891' mean the same product.
 */
const Product = v.object({ code: v.union([v.string(), v.number()]), discount_value: ClubAmount, quantity: ClubAmount })
/**
 * A null or missing list of products becomes [], so the filter and the length checks further on
 * need no guard.
 */
const Discounts = v.object({ products: v.nullish(v.array(Product), []), subtotal: ClubAmount })
const Answer = v.object({ response: v.object({ discounts: v.nullish(Discounts, {}) }) })

const LOOK_AGAIN_MS = 50

/** Asks CresceVendas for the customer's discounts and gives them to the sale; answers a text for each. */
export function applyCresceVendasDiscounts(): AppThunk<Promise<string[]>> {
  return async (dispatch, getState) => {
    // Clears what an earlier run left behind: when the operator goes on without the club, the
    // early return below leaves null here and not a former answer.
    dispatch(updateSaleReducer({ cresceVendasPromotions: null }))
    const quoted = await readQuotedDiscounts(getState())
    const discounts = await dispatch(askUntilAnswered())
    if (!discounts) return []
    // Leaves out by code what the budget had, or it would be given twice: with A quoted and A and
    // B answered, B remains. Without a quoted list every product stays.
    const products = discounts.products.filter(
      ({ code }) => !quoted.products?.some(old => String(old.code) === String(code)),
    )
    const subtotal = quoted.subtotal ? 0 : discounts.subtotal

    const texts: string[] = []
    const give = async (discount: AppThunk<Promise<number>>, where: string) => {
      const given = await dispatch(discount)
      if (given > 0) texts.push(`Clube de promoções: desconto de ${formatMoney(given)} ${where}.`)
    }
    for (const { code, discount_value } of products) {
      // The lines are read from the state again for each product, since the discount awaited just
      // before was dispatched to the same store.
      const line = findClubLine(getState().SceneSale.productList, code)
      if (!line) continue
      await give(
        giveKeptDiscount('clubDiscount', discount_value, [line.idproduct]),
        `no produto "${line.product_name}"`,
      )
    }
    if (subtotal > 0) await give(giveKeptDiscount('clubSaleDiscount', subtotal), 'no total da venda')
    // Keeps the whole answer, with the quoted parts that were left out above, and not just what
    // was given now.
    dispatch(updateSaleReducer({ cresceVendasPromotions: discounts }))

    // True when the budget had part of the answer: 1 product left of 2, or a subtotal of 0 against
    // 5. An empty list of texts is then expected, and no warning is shown.
    const isQuoted = products.length < discounts.products.length || subtotal < discounts.subtotal
    if (texts.length === 0 && !isQuoted) {
      const text =
        discounts.products.length > 0 || discounts.subtotal > 0
          ? 'Os descontos do clube não puderam ser aplicados nesta venda'
          : 'Nenhum desconto do clube ativo para este CPF'
      showFastMessage(text, 'warning')
    }
    return texts
  }
}

/** What the club gave to the budget that this sale bills: its lines carry that already. */
async function readQuotedDiscounts({ SceneSale }: AppState): Promise<Partial<CresceVendasDiscounts>> {
  const budget = SceneSale.budgetOringinId ? await db.document.get(SceneSale.budgetOringinId) : undefined
  return parseJson<Partial<CresceVendasDiscounts>>(budget?.crescevendas_promotions, {})
}

/** Null when the operator goes on without the club, or the sale has ended meanwhile. */
function askUntilAnswered(): AppThunk<Promise<CresceVendasDiscounts | null>> {
  return async (dispatch, getState) => {
    const isSameSale = watchSale(getState)
    while (isSameSale()) {
      try {
        // The state is read inside the function, so a retry sends the lines as they are then. The
        // catch has to sit within the veiled promise, because a wait placed after it would begin
        // when the veil's work is already over.
        const send = () => sendInitialDocument(getState()).catch(failWhenHandRests)
        const discounts = await dispatch(underVeil('Verificando promoções...', send))
        return isSameSale() ? discounts : null
      } catch (error) {
        const message = getErrorMessage(error)
        reportCaughtError('medium', 'crescevendas', `Falha ao consultar descontos do CresceVendas: ${message}`, error)
        const isSilent = error instanceof Error && error.cause === 'network'
        const reason = isSilent ? 'O clube não respondeu. Verifique a internet.' : message
        // An ended sale gets no dialog. A yes leads back to the loop's condition, which looks at
        // the sale once more, as it may have ended while the question was open.
        if (!isSameSale() || !(await dispatch(askToTryAgain(reason)))) return null
      }
    }
    return null
  }
}

/** The failure is asked about in front of whoever types on by heart: until he has come to rest the veil stays. */
async function failWhenHandRests(error: unknown): Promise<never> {
  // Looks before it sleeps, so a hand that is already at rest costs no delay.
  while (!hasHandRested()) await sleep(LOOK_AGAIN_MS)
  throw error
}

async function sendInitialDocument(state: AppState): Promise<CresceVendasDiscounts> {
  const { customerCpfCnpjPromotion, productList } = state.SceneSale
  const body = {
    registration: onlyNumbers(customerCpfCnpjPromotion),
    items: productList.filter(line => !line.cancelled).map(line => describeClubItem(line, line.product_unit)),
  }
  const data = await cresceVendasService(state, '/admin/api/v2/shops', body, 'Erro ao enviar documento inicial.')
  return readClubAnswer(Answer, data).response.discounts
}

/**
 * The promise settles through one of the two buttons. The reason is escaped before its line breaks
 * become tags, since in the other order the tags themselves would be escaped and appear as text.
 */
function askToTryAgain(reason: string): AppThunk<Promise<boolean>> {
  return dispatch =>
    new Promise(answer =>
      dispatch(
        dialogShow({
          title: 'Falha ao consultar o clube de promoções',
          text: `Não foi possível consultar os descontos do clube (CresceVendas).<br>${escapeHtml(reason).replaceAll('\n', '<br>')}`,
          buttons: [
            { text: 'Seguir sem desconto', color: 'danger', hotkey: 'escape', onClick: () => answer(false) },
            { text: 'Tentar novamente', color: 'success', hotkey: 'enter', onClick: () => answer(true) },
          ],
          interrupts: true,
        }),
      ),
    )
}
