import { askPermission } from '@/core/permission/askPermission'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { SALEMODEL_SELFCHECKOUT, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { askCustomerCpfCnpj } from './customerRequirements'

/**
 * Lets alcohol go to registered customers of age only; true when the sale may go on now, else `goOn` runs once somebody
 * released it. This terminal can't look the customer's record up yet, so a supervisor decides each time.
 */
export function verifyAlcoholicSaleCustomer(goOn: () => unknown): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { customerCpfCnpj, alcoholicCheckedCpfCnpj } = getState().SceneSale
    const cpfCnpj = normalizeAlphanumeric(customerCpfCnpj)
    if (!cpfCnpj) {
      await dispatch(askCustomerCpfCnpj())
      return false
    }
    if (cpfCnpj === alcoholicCheckedCpfCnpj) return true

    const isSelfCheckout = getState().HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT
    const release = () => {
      dispatch(updateSaleReducer({ alcoholicCheckedCpfCnpj: cpfCnpj }))
      goOn()
    }
    const goBack = () => {
      const withoutCustomer = { customerCpfCnpj: null, customerNfeRequested: false, customerCnpjModel: null }
      dispatch(setInteractiveHuman(''))
      dispatch(
        updateSaleReducer({ ...withoutCustomer, ...(!isSelfCheckout && { saleStatus: STATUS_WAITING_PRODUCT }) }),
      )
    }
    const askSupervisor = () =>
      dispatch(
        askPermission(
          'can_release_alcoholic_without_customer_check',
          release,
          goBack,
          'Liberação de produto alcoólico sem consulta do cadastro do cliente',
          null,
          { forcePrompt: isSelfCheckout },
        ),
      )
    dispatch(
      dialogShow({
        title: 'Não foi possível consultar o cadastro',
        text: 'Não foi possível conferir se o CPF informado é de um cliente cadastrado. Peça a liberação de um supervisor.',
        buttons: [
          { text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape', onClick: goBack },
          { text: 'Liberar com supervisor', color: 'success', icon: 'check', hotkey: 'enter', onClick: askSupervisor },
        ],
      }),
    )
    return false
  }
}
