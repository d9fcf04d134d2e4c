/*
 * Finds the seller of a sale, writes him into it and resumes whatever was held up by the question.
 * A code and a login are two ways in, and both end in the same step, which credits the lines and
 * then picks the continuation from flags in the sale: first product, comanda, payment or plain
 * item entry. Leaving the question without an answer has its own path, which either goes on or
 * resets the sale. Refusals are written to the sale as messages and reported to the caller as
 * false.
 */
import { isBarcode } from '@/core/keyboard/watchScans'
import type { AppThunk } from '@/core/store'
import { md5Hex } from '@/helper/Function/digests'
import {
  findSellerByCode,
  findUsersByLogin,
  INACTIVE_USER_MESSAGE,
  isLoginInactiveInStore,
  isUserInactive,
} from '@/helper/Function/findUsers'
import { continuePreSaleOpening } from '@/order/presale/continuePreSaleOpening'
import { savePreSale } from '@/order/presale/savePreSale'
import { updatePreSaleFields } from '@/order/presale/updatePreSaleFields'
import { asksSellerLogin } from '@/order/rules/asksSellerLogin'
import { hasServiceOrderSeller } from '@/order/rules/serviceOrderLines'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { refuseScan } from '@/sale/item/enqueueScan'
import { showSaleError } from '@/sale/item/showSaleError'
import { verifyRequestsOnFirstProduct } from '@/sale/item/verifyRequestsOnFirstProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { UserRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import {
  PRESALETYPE_WAIT,
  SALEMODEL_CATEGORIZED,
  SALEMODEL_PRESALECOLLECTOR,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'

const EMPTY_LINE = { interactiveHumanIn: '', interactiveHumanOut: '' }

/** Takes the seller by CPF, e-mail or code. */
export function selectSellerByCode(code: string): AppThunk<Promise<boolean | undefined>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { saleModel } = getState().HelperSettings.general
    const refuse = (interactiveError: string) => {
      // The categorized counter asks in a window that closes with the answer.
      const isWindowOpen = saleModel === SALEMODEL_CATEGORIZED
      dispatch(updateSaleReducer({ interactiveError, ...EMPTY_LINE }))
      if (isWindowOpen) dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
      return false
    }
    if (!code) return refuse('Informe o CPF ou código do vendedor.')
    const seller = await findSellerByCode(code)
    if (!seller) {
      // The next product was scanned before anybody read the question.
      if (isBarcode(code)) dispatch(refuseScan(code))
      // The reset comes before the refusal, because it replaces the sale's state and would wipe
      // out a message written earlier.
      if (saleModel === SALEMODEL_PRESALECOLLECTOR) await dispatch(resetSaleState())
      return refuse('Vendedor não encontrado.')
    }
    await dispatch(setSaleSeller(seller))
    return true
  })
}

/** Takes the seller who proves by his password that he is there. */
export function loginSeller(login: string, password: string): AppThunk<Promise<boolean>> {
  return async dispatch => {
    const refuse = (sellerLoginError: string) => {
      dispatch(updateSaleReducer({ sellerLoginError }))
      return false
    }
    const name = login.trim()
    if (!name || !password) return refuse('Informe o usuário e a senha.')
    // The candidates match name and password but may be inactive, so that a correct password of a
    // blocked user can be told from a wrong one.
    const candidates = await findUsersByLogin(name, md5Hex(password))
    const seller = candidates.find(user => !isUserInactive(user))
    if (!seller) {
      // Candidates without an active one among them mean that the user is inactive here. With none
      // at all, the login is looked up by name alone before the password is blamed.
      const isInactive = candidates.length > 0 || (await isLoginInactiveInStore(name))
      return refuse(isInactive ? INACTIVE_USER_MESSAGE : 'Usuário ou senha incorretos.')
    }
    // Set before the seller is credited, so that the steps resumed from there already find him
    // authenticated.
    dispatch(updateSaleReducer({ sellerLoginError: '', sellerAuthenticated: true }))
    await dispatch(setSaleSeller(seller))
    return true
  }
}

/** Credits the sale to the seller and goes on with what waited for him. */
export function setSaleSeller(user: UserRecord): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    // The flags are read once, before the update below clears some of them. The branches further
    // down depend on these earlier values: askingPreSaleSeller is already false in the store when
    // it is tested.
    const { SceneSale, HelperSettings } = getState()
    const { preSaleType, selectedPreSale, askingPreSaleSeller, verifyingRequestsOnFirstProduct, nextSaleStatus } =
      SceneSale
    const { general, presale } = HelperSettings
    // A seller who came with the service order stays. The call ends here, without touching the
    // lines or resuming anything.
    if (hasServiceOrderSeller(SceneSale)) {
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
      dispatch(showSaleError('O vendedor veio da OS e não pode ser alterado.'))
      return
    }
    const isAskedEveryOpening = Boolean(selectedPreSale) && presale.askUserSellerEveryOpening
    dispatch(
      updateSaleReducer({
        userSeller: user,
        // The lines of a comanda were sold by whoever served them.
        ...((!selectedPreSale || preSaleType === PRESALETYPE_WAIT) && {
          productList: SceneSale.productList.map(line => withSeller(line, user)),
        }),
        sellerLoginError: '',
        askingPreSaleSeller: false,
        ...(isAskedEveryOpening && { userSellerAsked: true }),
        ...EMPTY_LINE,
      }),
    )

    // The order of the branches decides when several flags are set: the first product's check goes
    // before the collector's saving, and both go before a comanda's question or a waiting payment.
    if (verifyingRequestsOnFirstProduct) {
      await dispatch(verifyRequestsOnFirstProduct())
    } else if (general.saleModel === SALEMODEL_PRESALECOLLECTOR) {
      await dispatch(savePreSale())
    } else if (askingPreSaleSeller) {
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
      // When the seller is asked at every opening, a comanda that already has one keeps him in its
      // own record; the answer counts for this sale. A comanda without a seller takes the new one.
      const keepsItsSeller = isAskedEveryOpening && selectedPreSale?.iduserseller
      if (selectedPreSale && !keepsItsSeller) {
        await dispatch(updatePreSaleFields(selectedPreSale.idpresale, { iduserseller: user.iduser }))
      }
    } else if (nextSaleStatus === STATUS_WAITING_PAYMENT_METHOD) {
      await dispatch(goToPayment())
      // Returns past the last step, since a sale that goes on to payment has no opening of a
      // comanda to continue.
      return
    } else {
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    }
    await dispatch(continuePreSaleOpening())
  })
}

/** The first entry is in the sale before its seller is asked. */
function withSeller(line: SaleProduct, { iduser, name }: UserRecord): SaleProduct {
  // A line that has a seller is returned unchanged, so a change of seller in mid-sale affects just
  // the lines without one and those entered later.
  return line.iduserseller ? line : { ...line, iduserseller: iduser, userseller_name: name ?? null }
}

/** Leaves the question for the seller without one; a comanda that waits for his password closes again. */
export function skipSeller(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const { general } = HelperSettings
    // Where the password is required, skipping must not open the comanda, so this check stands
    // before the paths that go on.
    if (asksSellerLogin(HelperSettings, SceneSale)) return dispatch(resetSaleState())
    const isCollector = general.saleModel === SALEMODEL_PRESALECOLLECTOR
    // The collector is left out here although it may be asking for a comanda's seller too; it
    // falls through to the reset below.
    if (SceneSale.askingPreSaleSeller && !isCollector) {
      dispatch(
        updateSaleReducer({
          saleStatus: STATUS_WAITING_PRODUCT,
          userSellerAsked: true,
          askingPreSaleSeller: false,
          ...EMPTY_LINE,
        }),
      )
      await dispatch(continuePreSaleOpening())
      return
    }

    // Both settings are needed: a seller who is required but not asked for at the start does not
    // hold the first product back.
    const isRequired = general.userSellerIsRequired && general.askUserSellerOnStartSale
    const isJustBegun = SceneSale.verifyingRequestsOnFirstProduct && SceneSale.paymentList.length === 0
    // A required seller ends the sale when it has just begun and nothing is paid. With a payment
    // in the list it is kept, for a reset would drop that payment from the sale.
    if (isCollector || (isRequired && isJustBegun)) {
      await dispatch(resetSaleState())
      return
    }
    // A full sale on its way to payment stays; a required seller is asked for again there.
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, userSellerAsked: !isRequired, ...EMPTY_LINE }))
    // The first product's check may have been what waited for the answer, so it is taken up again
    // without a seller.
    await dispatch(verifyRequestsOnFirstProduct())
  }
}
