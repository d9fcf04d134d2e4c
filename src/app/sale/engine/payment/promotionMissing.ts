/*
 * Looks among the active promotions of the local database for those the sale nearly reaches,
 * within the configured limits of units and value. What it finds goes into the sale together with
 * the waiting status, and true tells the way to payment to stop there. The announced ids are
 * stored in that same update, so the next call passes over them.
 */
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { toError } from '@/helper/Function/errors'
import { formatMoney, parseNumber } from '@/helper/Function/numbers'
import { reportCaughtError, reportError } from '@/helper/Function/report/reportError'
import { findNearPromotions } from '@/payment/promotion/findNearPromotions'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { OPERATION_SALE_RETURN, STATUS_WAITING_PROMOTION_MISSING } from '@/type/sale'
import { isCounter } from '@/type/saleModels'

/**
 * Only the announced ones are marked: with five near and an unchanged sale, one call announces
 * three, the next two, and a third lets the sale pass.
 */
const MAX_ANNOUNCED = 3

/** Announces promotions that a small addition would reach, each once in a sale; true when there are some. */
export function checkPromotionMissing(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { general } = getState().HelperSettings
    const { operation, ifoodOrder, food99Order, promotionMissingAlertedIds } = getState().SceneSale
    // An unreadable limit counts as 0. One positive limit is enough to search, so 0 units with a
    // value of 5 still does.
    const maxUnits = parseNumber(general.promotionMissingAlertQuantity) ?? 0
    const maxValue = parseNumber(general.promotionMissingAlertValue) ?? 0
    const isWanted = (maxUnits > 0 || maxValue > 0) && isCounter(general)
    if (!isWanted || operation === OPERATION_SALE_RETURN || ifoodOrder || food99Order) return false

    try {
      const active = await db.promotion.where('status').equals('active').toArray()
      const candidates = active.filter(({ idpromotion }) => !promotionMissingAlertedIds.includes(idpromotion))
      const near = findNearPromotions(getState(), candidates, maxUnits, maxValue, ({ name }) =>
        reportError(
          'low',
          'promotion',
          `Aviso de promoção quase atingida: busca incompleta na promoção "${name}" (limites: ${maxUnits} un., ${formatMoney(maxValue)})`,
        ),
      ).slice(0, MAX_ANNOUNCED)
      if (near.length === 0) return false
      dispatch(
        updateSaleReducer({
          saleStatus: STATUS_WAITING_PROMOTION_MISSING,
          promotionMissingAlertList: near,
          promotionMissingAlertedIds: [...promotionMissingAlertedIds, ...near.map(({ idpromotion }) => idpromotion)],
        }),
      )
      return true
    } catch (error) {
      // A failed search is reported and answers false, so that it doesn't keep the customer from
      // paying.
      const { message, stack = '' } = toError(error)
      const text = `Erro ao verificar promoção quase atingida: ${message}\n${stack}`
      reportCaughtError('medium', 'promotion', text, error)
      return false
    }
  }
}
