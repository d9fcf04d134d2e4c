/*
 * Interprets what the Portal answers to a print request once it has accepted the order. The answer
 * is checked against a shape, then the order's number is stored, the marketplace order is marked
 * as made, and the operator is told the outcome. Two paths tell it: a full report, or at the end
 * of a sale a check of the pizzas alone. Both can end in watching the print requests, which nobody
 * waits for.
 */
import * as v from 'valibot'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { uniqueValues } from '@/helper/Function/lists'
import { escapeHtml } from '@/helper/Function/text'
import { parsePortalFlag } from '@/order/rules/orderSettings'
import { Text } from '@/sync/client/answerShapes'
import type { DocumentRecord } from '@/type/database'
import { storeOrderNumber } from './assignProductionOrderNumber'
import { markOrderMade } from './orderOfMarketplace'
import { TELL_THE_KITCHEN, warnPizzaWithoutKitchenOrder } from './productionWarnings'
import type { ProductionOptions } from './sendDocumentToProduction'
import { watchProductionRequests } from './watchProductionRequests'

export const PRODUCTION_SKIP_REASONS = new Map([
  ['print_disabled', 'a impressão nos locais de produção está desligada nas configurações do Portal'],
  ['no_production_place', 'o produto não tem local de produção'],
  ['no_printer', 'o local de produção não tem impressora cadastrada nesta loja'],
  ['product_not_found', 'o produto não foi encontrado no Portal'],
])

/**
 * A missing or null list becomes an empty one, so the code below can read lengths without checks.
 * The defaults are functions, which gives each parse its own array.
 */
const ProductionShape = v.object({
  requests: v.nullish(v.array(Text), () => []),
  skipped: v.nullish(v.array(v.object({ idproduct: v.nullish(Text, ''), reason: v.nullish(Text, '') })), () => []),
  disabled: v.pipe(v.optional(v.unknown(), false), v.transform(parsePortalFlag)),
})
/**
 * `production` has no default: its absence means that the Portal reported no details, which is
 * treated differently from a report with no requests.
 */
const AnswerShape = v.object({ identificator: v.nullish(Text), production: v.nullish(ProductionShape) })
type Production = v.InferOutput<typeof ProductionShape>

/** Takes over the number that the Portal gave the order, tells what is not made, and watches the printers. */
export function takeProductionAnswer(
  document: DocumentRecord,
  answer: unknown,
  { manual, pizzaProductIds }: ProductionOptions,
): AppThunk<Promise<{ sent: boolean }>> {
  return async dispatch => {
    try {
      const { identificator, production } = v.parse(AnswerShape, answer)
      // Sent again, it keeps the number on its coupon.
      if (!manual && identificator && identificator !== document.presale_identificator) {
        // Awaited before the number is read from `document` for the messages below.
        await storeOrderNumber(document, identificator)
      }
      // A report without requests means that nothing is printed, so the order stays unmarked and a
      // later sale of it can still reach the kitchen. Without a report the order counts as taken.
      if (!production || production.requests.length > 0) await markOrderMade(document.iddocument)
      if (!production) return { sent: true }
      const number = document.presale_identificator ?? ''
      // An empty pizza list is truthy and so takes the pizza path, where nothing is told; only an
      // absent list gives the full report.
      dispatch(pizzaProductIds ? followPizzas(production, number, pizzaProductIds) : tellOutcome(production, number))
      return { sent: production.requests.length > 0 }
    } catch (error) {
      // The Portal took the order: sent again, it would be cooked twice.
      console.error('Erro ao ler a resposta do envio ao preparo:', error)
      return { sent: true }
    }
  }
}

/**
 * The switched-off printing counts as a reason only when nothing was requested. Returns an empty
 * string when there is none, which callers use as a test.
 */
function describeReasons({ requests, skipped, disabled }: Production): string {
  const reasons = [
    ...(disabled && requests.length === 0 ? ['print_disabled'] : []),
    ...skipped.map(item => item.reason),
  ]
  // Duplicates go after the translation: two products without a printer give one phrase, and two
  // different unknown codes give a single 'motivo desconhecido'.
  return uniqueValues(reasons.map(reason => PRODUCTION_SKIP_REASONS.get(reason) ?? 'motivo desconhecido')).join('; ')
}

function tellOutcome(production: Production, number: string): AppThunk {
  return dispatch => {
    const reasons = describeReasons(production)
    const shown = escapeHtml(number)
    // Having no requests is checked first, since skipped items may give reasons in both cases and
    // only the requests tell a partial order from one not sent at all.
    if (production.requests.length === 0) {
      const text = `O pedido ${shown} não foi enviado: ${reasons || 'nenhum item vai para um local de produção'}.`
      dispatch(dialogShow({ title: 'Nada foi enviado ao preparo.', text }))
    } else if (reasons) {
      const text = `Alguns itens do pedido ${shown} não foram para o preparo: ${reasons}.<br>${TELL_THE_KITCHEN}`
      dispatch(dialogShow({ title: 'Pedido enviado só em parte.', text }))
    } else {
      showFastMessage(`Pedido ${shown} enviado ao preparo.`)
    }
    void dispatch(watchProductionRequests(production.requests, number))
  }
}

function followPizzas(production: Production, number: string, pizzaProductIds: readonly string[]): AppThunk {
  return dispatch => {
    // Returns before the watch too, so a sale without pizzas hears nothing of a print that fails
    // later.
    if (pizzaProductIds.length === 0) return
    const skipped = production.skipped.filter(({ idproduct }) => pizzaProductIds.includes(idproduct))
    // Only the skipped list is narrowed to pizzas. With printing disabled and no requests, the
    // warning comes even if no pizza is listed as skipped.
    const reasons = describeReasons({ ...production, skipped })
    if (reasons) dispatch(warnPizzaWithoutKitchenOrder(number, reasons))
    void dispatch(watchProductionRequests(production.requests, number))
  }
}
