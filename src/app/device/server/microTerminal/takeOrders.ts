/*
 * Leads the operator of one micro terminal through the entry of pre-sale items. The outer loop
 * asks for the pre-sale, with seller and table where the settings want them; the inner one takes
 * products for it until Escape. A typed product is looked up, checked, weighed if need be,
 * confirmed and then posted. Both steps run inside showingFailure, so an error is shown on the
 * display and the dialogue goes on. The end of the connection answers an open prompt like Escape,
 * which lets both loops run out.
 */
import type { AppState } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { findSellerByCode } from '@/helper/Function/findUsers'
import { formatNumber } from '@/helper/Function/numbers'
import { isMasculineWord } from '@/helper/Function/text'
import { type PreSaleAddress, postPreSaleProduct } from '@/order/portal/postPreSaleProduct'
import { isPizzaSize } from '@/order/rules/isPizzaSize'
import { isValidItemQuantity } from '@/payment/pricing/itemLimits'
import { buildSaleProduct } from '@/sale/item/buildSaleProduct'
import type { ProductRecord } from '@/type/database'
import { INITIAL_SALE_STATE } from '@/type/SceneSale'
import { findTypedProduct } from './findTypedProduct'
import type { MicroTerminalDriver } from './MicroTerminalDriver'

/** Of a name or a message, so much is shown. */
const SHOWN_LENGTH = 20

type GetState = () => AppState

/** The dialogue at one micro terminal: which presale, then its products one by one, until the connection ends. */
export async function takeOrders(device: MicroTerminalDriver, getState: GetState): Promise<void> {
  while (device.isConnected) {
    const address = await showingFailure(device, askPreSale(device, getState))
    // A null address, from Escape, an unknown seller or a failure, skips this loop and the
    // questions start again.
    while (address) {
      const text = await device.askForInput('Informe a produto:', false, true)
      if (text === null) break
      // After a failure the address is kept, so the operator can type the product again.
      await showingFailure(device, enterProduct(device, getState, address, text))
    }
  }
}

async function showingFailure<Result>(device: MicroTerminalDriver, step: Promise<Result>): Promise<Result | null> {
  try {
    return await step
  } catch (error) {
    console.error(`Microterminal ${device.socket.id}:`, error)
    await tell(device, `Houve uma falha:\n${getErrorMessage(error).slice(0, SHOWN_LENGTH)}`)
    return null
  }
}

/** Shows a message until Enter or Escape. */
async function tell(device: MicroTerminalDriver, message: string): Promise<void> {
  await device.askForInput(message, true)
}

/** null when the operator has to start again. */
async function askPreSale(device: MicroTerminalDriver, getState: GetState): Promise<PreSaleAddress | null> {
  const getSettings = () => getState().HelperSettings.presale
  const askFor = (term: string) => device.askForInput(`Informe ${isMasculineWord(term) ? 'o' : 'a'} ${term}:`)

  let iduserseller: string | null = null
  if (getSettings().askUserSeller) {
    const code = await device.askForInput('Informe o vendedor:')
    if (code === null) return null
    const seller = await findSellerByCode(code, true)
    if (!seller) {
      await tell(device, 'Vendedor não encontrado!')
      return null
    }
    iduserseller = seller.iduser
  }

  const identificator = await askFor(getSettings().term || 'comanda')
  if (identificator === null) return null
  if (!getSettings().activePlaceControl) return { iduserseller, identificator, place: null }
  const place = await askFor(getSettings().placeTerm || 'mesa')
  return place === null ? null : { iduserseller, identificator, place }
}

async function enterProduct(
  device: MicroTerminalDriver,
  getState: GetState,
  address: PreSaleAddress,
  text: string,
): Promise<void> {
  const { code, product, quantity: typedQuantity } = await findTypedProduct(getState(), text)
  if (!product) return tell(device, `Não encontrado!\n${code}`)
  if (await isPizzaSize(product.idproduct)) return tell(device, 'Pizza não pode ser lançada pelo microterminal.')
  // Written this way round, the test also turns away a price that is missing or NaN.
  if (!(product.price > 0)) return tell(device, 'Produto sem preço.')

  // A typed quantity goes before the scale, also for goods sold by weight. The ?? keeps a typed 0,
  // so 0*101 ends in the refusal below instead of counting as 1.
  const quantity = typedQuantity ?? (product.weight_balance ? await askWeight(device, getState) : 1)
  if (quantity === null) return
  if (!isValidItemQuantity(quantity)) return tell(device, 'Quantidade inválida')
  // Escape and a lost connection both give false here, so nothing is posted without Enter.
  if (!(await device.askForInput(`Confirma o produto?\n${describeItem(product, quantity)}`, true))) return

  // The sale at the counter is another customer's: its seller must not end up on this line.
  const state = { HelperSettings: getState().HelperSettings, SceneSale: INITIAL_SALE_STATE }
  await postPreSaleProduct(address, await buildSaleProduct(state, { product, code, quantity, entryMethod: 'typed' }))
  await tell(device, 'Produto confirmado!')
}

/** In kilograms; null when the operator gave up. */
async function askWeight(device: MicroTerminalDriver, getState: GetState): Promise<number | null> {
  if (getState().HelperSettings.presale.microTerminalBalanceActive)
    return device.getBalanceWeight('Coloque na balança.')
  const grams = await device.askForInput('Informe o peso:')
  // 500 becomes 0.5, the same unit as the scale gives.
  return grams === null ? null : Number(grams) / 1000
}

/**
 * Goods sold by weight are shown in grams: 0.5 kg is formatted as 0.500 and loses its point, which
 * gives 0500. Others show their quantity only above 1, so 12 puts 12* before the name and 1 gives
 * the name alone.
 */
function describeItem({ name, weight_balance }: ProductRecord, quantity: number): string {
  const shownName = name.slice(0, SHOWN_LENGTH)
  if (weight_balance) return `${formatNumber(quantity, 3, '.', ',').replace('.', '')}*${shownName}`
  return quantity > 1 ? `${quantity}*${shownName}` : shownName
}
