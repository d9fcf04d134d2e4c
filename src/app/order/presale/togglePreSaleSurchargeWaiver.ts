/*
 * Flips the service charge waiver either of the comanda selected in the manager or of the open
 * sale with its list of comandas. The direction is settled first, then the change runs as a
 * locking sale command: the portal is told comanda by comanda, and after that the open sale's flag
 * and fee follow. A waiver also leaves an audit entry, with the user who permitted it.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { roundDecimals } from '@/helper/Function/numbers'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { changeKnownPreSale } from '@/order/portal/changeKnownPreSale'
import { fetchPreSale, postPreSaleChange } from '@/order/portal/preSaleCalls'
import { showPreSaleFailure } from '@/order/portal/preSaleFailures'
import { parsePortalFlag } from '@/order/rules/orderSettings'
import { getPreSaleType, getUpdateStamp } from '@/order/rules/preSaleBill'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { chargeServiceFee, dropServiceFee, getServiceFee } from '@/sale/totals/serviceFee'
import type { PreSale } from '@/type/SceneSale'
import { PRESALETYPE_DEFAULT, STATUS_MANAGING_PRESALE } from '@/type/sale'

/** Waives the service charge of the bill, or of the comanda selected in the manager; or charges it again. */
export function togglePreSaleSurchargeWaiver(): AppThunk {
  return (dispatch, getState) => {
    const { saleStatus, selectedPreSale, surchargeWaived } = getState().SceneSale
    const managed = saleStatus === STATUS_MANAGING_PRESALE ? selectedPreSale : null
    const waives = !(managed ? parsePortalFlag(managed.surchargewaived) : surchargeWaived)
    // A null user is what charging again passes; the id is read solely for the audit entry, which
    // is written for waivers.
    const change = (iduser: string | null) =>
      dispatch(runSaleCommand(changeWaiver(managed, waives, iduser), { locks: true }))
    if (waives) dispatch(askPermission('can_apply_surcharge_document', user => change(user.iduser)))
    else change(null)
  }
}

function changeWaiver(
  managed: PreSale | null,
  waived: boolean,
  iduserpermission: string | null,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const sale = getState().SceneSale
    const comandas = (managed ? [managed] : sale.preSaleListForPayment).filter(
      preSale => getPreSaleType(preSale) === PRESALETYPE_DEFAULT,
    )
    const tellPortal = async () => {
      for (const comanda of comandas) {
        const { idpresale } = comanda
        // The waiver checks no stamp. Under its new one, the next save would wipe what a waiter has added meanwhile.
        const listed = managed ? undefined : await fetchPreSale(comanda)
        // For a managed comanda nothing is fetched, so this is undefined and the new stamp is
        // taken. When the stamps differ, the spread below gets false, which adds no field, and the
        // comanda keeps its old stamp.
        const isOutdated = listed && getUpdateStamp(listed) !== getUpdateStamp(comanda)
        const request = { idpresale, presaletype: PRESALETYPE_DEFAULT, waived }
        const stamp = await postPreSaleChange('/presale/surcharge-waiver', request)
        // At once: should the next call fail, this comanda is still saved under its new stamp.
        await dispatch(changeKnownPreSale(idpresale, { surchargewaived: waived, ...(!isOutdated && stamp) }))
      }
    }
    try {
      if (!sale.preSaleCacheOffline) await dispatch(awaitPortal(tellPortal))
    } catch (error) {
      // Ends before the sale's flag, its fee and the audit entry are touched.
      dispatch(showPreSaleFailure('Erro ao alterar acréscimo da pré-venda', error))
      return
    }
    // The sale may have ended while the portal was awaited; the flag and fee below would then land
    // on a different state.
    if (dispatch(isSaleOver())) return
    if (!managed) {
      dispatch(updateSaleReducer({ surchargeWaived: waived }))
      await dispatch(waived ? dropServiceFee() : chargeServiceFee())
    }
    if (waived) {
      // The sale was read before dropServiceFee ran, so its totalSurcharge is still the amount
      // being waived. A managed comanda has its fee worked out from its total, with a missing
      // total counted as 0.
      const value = managed ? getServiceFee(managed.totalpresale ?? 0) : roundDecimals(sale.totalSurcharge, 2)
      const identificator = (managed ?? sale.selectedPreSale)?.identificator ?? null
      await registerSuspiciousAction('waive-presale-surcharge', { identificator, value, iduserpermission })
    }
    showFastMessage(waived ? 'Acréscimo de 10% retirado.' : 'Acréscimo de 10% será cobrado novamente.')
  }
}
