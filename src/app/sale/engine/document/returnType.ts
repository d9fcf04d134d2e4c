import { warnOfClosedCashier } from '@/cashier/books/warnOfClosedCashier'
import type { AppThunk } from '@/core/store'
import { askCustomerCpfCnpj } from '@/payment/customer/customerRequirements'
import { hasCustomerCpfCnpj } from '@/payment/customer/hasCustomerCpfCnpj'
import { proposeCpfCnpj } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  RETURNTYPE_CASH,
  RETURNTYPE_EXCHANGE_VOUCHER,
  type SaleStatus,
  STATUS_CHOOSING_RETURN_TYPE,
  STATUS_WAITING_CUSTOMER_NAME,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { isSaleReturnWithNfe } from './isSaleReturnWithNfe'

/** A return gives a voucher. Where the store allows cash as well, the operator chooses. */
export function chooseRefund(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (getState().HelperSettings.saleReturn.enableCashReturn) {
      dispatch(updateSaleReducer({ saleStatus: STATUS_CHOOSING_RETURN_TYPE }))
    } else await dispatch(chooseExchangeVoucherReturn())
  }
}

/** The customer gets a voucher for another purchase. */
export function chooseExchangeVoucherReturn(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(updateSaleReducer({ returnType: RETURNTYPE_EXCHANGE_VOUCHER }))
    if (isSaleReturnWithNfe(getState().SceneSale)) await dispatch(askReturnCustomerCpfCnpj())
    else dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
  }
}

/** The customer gets his money back, and signs for it with his name. */
export function chooseCashReturn(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    await dispatch(
      warnOfClosedCashier(
        'Não há caixa aberto. A devolução em dinheiro será registrada, mas sem movimentação de caixa. Recomenda-se abrir o caixa antes de prosseguir.',
      ),
    )
    dispatch(updateSaleReducer({ returnType: RETURNTYPE_CASH }))
    const { SceneSale } = getState()
    if (isSaleReturnWithNfe(SceneSale)) await dispatch(askReturnCustomerCpfCnpj(STATUS_WAITING_CUSTOMER_NAME))
    else if (hasCustomerCpfCnpj({ SceneSale }) && SceneSale.customerName) {
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    } else await dispatch(askCustomerCpfCnpj(STATUS_WAITING_CUSTOMER_NAME))
  }
}

/** Asks for the CPF/CNPJ of a return with an NF-e and proposes that of the sale being returned. */
export function askReturnCustomerCpfCnpj(nextSaleStatus: SaleStatus = STATUS_WAITING_PRODUCT): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const known = getState().SceneSale.returnOriginDocument?.customer_cpf_cnpj
    const asked = dispatch(askCustomerCpfCnpj(nextSaleStatus))
    if (known) dispatch(updateSaleReducer(proposeCpfCnpj(known)))
    await asked
  }
}
