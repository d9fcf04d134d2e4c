import { type AppThunk, dialogShow } from '@/core'
import { db } from '@/helper/Database'
import {
  escapeHtml,
  formatNumber,
  getErrorMessage,
  parseNumber,
  reportCaughtError,
  reportError,
} from '@/helper/Function'
import { describeMissingItems, findNearPromotions } from '@/payment'
import type { NearPromotion } from '@/type/SceneSale'
import {
  OPERATION_SALE_RETURN,
  SALEMODEL_CATEGORIZED,
  SALEMODEL_TRADITIONAL,
  STATUS_WAITING_PRODUCT,
  STATUS_WAITING_PROMOTION_MISSING,
} from '@/type/sale'
import { updateSaleReducer } from '../state/updateSaleReducer'
import { goToPayment } from './goToPayment'

const MAX_ANNOUNCED = 3

/** Announces promotions that a small addition would reach, each once in a sale; true when there are some. */
export function checkPromotionMissing(): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { general } = getState().HelperSettings
    const { operation, ifoodOrder, food99Order, promotionMissingAlertedIds } = getState().SceneSale
    const maxUnits = parseNumber(general.promotionMissingAlertQuantity) ?? 0
    const maxValue = parseNumber(general.promotionMissingAlertValue) ?? 0
    const isCounter = general.saleModel === SALEMODEL_TRADITIONAL || general.saleModel === SALEMODEL_CATEGORIZED
    const isWanted = (maxUnits > 0 || maxValue > 0) && isCounter
    if (!isWanted || operation === OPERATION_SALE_RETURN || ifoodOrder || food99Order) return false

    try {
      const active = await db.promotion.where('status').equals('active').toArray()
      const candidates = active.filter(({ idpromotion }) => !promotionMissingAlertedIds.includes(idpromotion))
      const near = findNearPromotions(getState(), candidates, maxUnits, maxValue, ({ name }) =>
        reportError(
          'low',
          'promotion',
          `Aviso de promoção quase atingida: busca incompleta na promoção "${name}" (limites: ${maxUnits} un., R$ ${formatNumber(maxValue)})`,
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
      const { message, stack = '' } = error instanceof Error ? error : new Error(getErrorMessage(error))
      const text = `Erro ao verificar promoção quase atingida: ${message}\n${stack}`
      reportCaughtError('medium', 'promotion', text, error)
      return false
    }
  }
}

const describe = ({ items, missingValue, name, benefit }: NearPromotion) => {
  const missing = escapeHtml(describeMissingItems(items, missingValue))
  return `<p>${missing} para ativar <b>${escapeHtml(name)}</b>${benefit ? ` — ${escapeHtml(benefit)}` : ''}</p>`
}

export function showPromotionMissingAlert(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const backToItems = () => dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    const promotions = getState().SceneSale.promotionMissingAlertList.map(describe)
    dispatch(
      dialogShow({
        title: 'Falta pouco para ativar uma promoção',
        text: `${promotions.join('')}<p><b>Deseja voltar para a venda e incluir o produto?</b></p>`,
        buttons: [
          { text: 'Sim', color: 'success', icon: 'check', hotkey: 'enter', onClick: backToItems },
          { text: 'Não', color: 'danger', icon: 'times', hotkey: 'escape', onClick: () => dispatch(goToPayment()) },
        ],
      }),
    )
  }
}
