/*
 * Fills a new sale from a marketplace order in a fixed sequence: order link and customer,
 * products, surcharge, discount, and last the status that waits for a product. The entries built
 * from the items give the goods amount, from which netFeesAndBenefits derives surcharge and
 * discount. An order without usable items, an item without a product or a refused entry throws,
 * which leaves the remaining steps undone.
 */
import type { AppThunk } from '@/core/store'
import type { DeliveryOrder, DeliveryOrderItem } from '@/delivery/order/DeliveryOrder'
import { findDefaultProduct, findDeliveryOrderProduct } from '@/delivery/order/findDeliveryOrderProduct'
import { formatCpfCnpj, validateCnpj, validateCpf } from '@/helper/Function/identifiers'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { giveKeptDiscount } from '@/payment/pricing/giveKeptDiscount'
import { addProductsInSequence } from '@/sale/item/addProductsInSequence'
import { withNamedCustomer } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { applySaleSurcharge } from '@/sale/totals/applySaleSurcharge'
import type { ProductRecord } from '@/type/database'
import type { SaleChange } from '@/type/SceneSale'
import { OPERATION_SALE, STATUS_WAITING_PRODUCT } from '@/type/sale'
import type { DeliveryBillingRequest, DeliveryBillingSettings } from './DeliveryBillingRequest'
import { netFeesAndBenefits } from './netFeesAndBenefits'

/** Puts the order into the new sale: its customer, its items at its own prices, its fees and benefits. */
export function fillSale(
  request: DeliveryBillingRequest,
  order: DeliveryOrder,
  saleOrderLink: SaleChange,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { integration, settings, operation = OPERATION_SALE, ignoreDocumentPrint = false } = request
    const cpfCnpj = formatCpfCnpj(order.customer.documentNumber)
    // A number that passes neither the CPF nor the CNPJ check is dropped, while the name is kept.
    const customer = {
      name: order.customer.name,
      cpfcnpj: validateCpf(cpfCnpj) || validateCnpj(cpfCnpj) ? cpfCnpj : null,
    }
    const buyer = withNamedCustomer(getState().SceneSale, customer)
    dispatch(updateSaleReducer({ ...saleOrderLink, ...buyer, operation, ignoreDocumentPrint }))

    integration.log('Adicionando produtos ao documento.')
    const entries = await buildEntries(request, order.items)
    if (!entries.length) throw new Error('O pedido não tem itens. Recarregue os detalhes e tente novamente.')
    // The last result decides for the whole sequence. No result at all counts as a failure too,
    // and then the general message is used.
    const last = (await dispatch(addProductsInSequence(entries)))?.at(-1)
    if (!last?.added) throw new Error(last?.message || 'Um item do pedido não pôde ser incluído na venda.')

    integration.log('Verificando se deve aplicar acréscimo.')
    // Summed from the rounded unit prices, not from the line totals of the order: 3 units for
    // 10.00 become 3.33 each, so goods are 9.99.
    const goods = sumBy(entries, entry => entry.price * entry.quantity)
    // An unset sumDiscountsOnSale counts as true; only an explicit false switches it off.
    const { surcharge, discount } = netFeesAndBenefits(order, goods, settings.sumDiscountsOnSale !== false)
    if (surcharge > 0) {
      const { deliveryFee, additionalFees } = order.total
      // The surcharge is one amount, so it passes as a delivery fee only when no additional fee is
      // mixed into it.
      const isDeliveryFee = Boolean(getState().HelperSettings.delivery.feeActive) && deliveryFee > 0 && !additionalFees
      await dispatch(
        applySaleSurcharge(surcharge, 'value', true, isDeliveryFee, { skipPermission: true, keepStatus: true }),
      )
    }
    integration.log('Verificando se deve aplicar desconto.')
    if (discount > 0) await dispatch(giveKeptDiscount('marketplaceDiscount', discount))
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
  }
}

async function buildEntries(
  { integration, providerLabel, settings }: DeliveryBillingRequest,
  items: readonly DeliveryOrderItem[],
) {
  const entries = []
  for (const item of items) {
    const product = await findProduct(item, settings)
    const { name, quantity, totalPrice, note } = item
    // Guards the division below against a quantity of zero. Such an item is reported and left out
    // while the others go on; if none remains, fillSale throws.
    if (quantity > 0) {
      entries.push({
        product,
        quantity,
        price: roundDecimals(totalPrice / quantity, 2),
        note: note || null,
        entryMethod: 'imported' as const,
      })
    } else {
      const text = `Item do ${providerLabel} ignorado por quantidade invalida. Nome: ${name} Quantidade: ${quantity}`
      reportError('medium', `${integration.provider}-sync`, text)
    }
  }
  return entries
}

/** Only the default product, which stands in for any item, takes the marketplace's name. */
async function findProduct(item: DeliveryOrderItem, settings: DeliveryBillingSettings): Promise<ProductRecord> {
  const own = await findDeliveryOrderProduct(item, settings)
  if (own) return own
  const standIn = await findDefaultProduct(settings.idproductDefault)
  // The spread makes a copy, so the new name stays on this entry and the record that was found is
  // not changed. An item without a name keeps the name of the default product.
  if (standIn) return { ...standIn, name: item.name || standIn.name }
  throw new Error(
    `Produto não encontrado no banco de dados.\nNome: ${item.name}\nCódigo: ${item.externalCode ?? ''}\nEAN: ${item.ean ?? ''}`,
  )
}
