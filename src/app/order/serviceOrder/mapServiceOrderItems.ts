/*
 * Turns the items of a service order into sale lines whose sum equals the order's total to the
 * cent. The amounts are first checked within the order, then each item is matched with its product
 * and computed, and the finished lines are summed again. A mismatch throws a message for the
 * operator, so no partial list is returned. Sums are compared in whole cents, which avoids the
 * errors of adding fractions.
 */
import { sumBy } from '@/helper/Function/lists'
import { isServiceKind } from '@/helper/Function/product/serviceKind'
import { perUnit } from '@/sale/totals/perUnit'
import { getLineGrossCents, getLineNetCents, toCents } from '@/sale/totals/splitCents'
import type { ProductRecord, UserRecord } from '@/type/database'
import type { ServiceOrderItem, WholeServiceOrder } from '@/type/orders'
import type { SaleProduct } from '@/type/SaleProduct'

/**
 * Ends the messages about the order's own data or amounts; the one below ends those about a
 * product record that this terminal lacks or holds differently.
 */
const CHECK_AT_PORTAL = 'Confira a OS no Portal e tente novamente.'
const SYNCHRONIZE = 'Sincronize o cadastro e tente novamente.'

/** The order's prices are agreed: nothing makes its lines cheaper or dearer. */
const AGREED = {
  from_service_order: true,
  unit_promotion: 0,
  total_promotion: 0,
  prorated_delivery_fee: 0,
  prorated_service_fee: 0,
  wholesale_price: null,
  wholesale_quantity: null,
  vip_promotions: null,
  vip_unit_discount: 0,
  total_vip_discount: 0,
  vip_quantity: 0,
  id_vip_promotion: null,
  price_before_manual_edit: null,
} satisfies Partial<SaleProduct>

/**
 * The map may lack a product that an item names; that is refused here. The seller may be null, and
 * then the lines keep what mountProduct gave them.
 */
interface Mapping {
  serviceorder: Pick<WholeServiceOrder, 'items' | 'totalserviceorder'>
  productsById: ReadonlyMap<string | null, ProductRecord>
  mountProduct: (product: ProductRecord) => Promise<SaleProduct>
  userSeller: Pick<UserRecord, 'iduser' | 'name'> | null
}

/** The lines that bill an order to the cent. Throws in words when they can't. */
export async function mapServiceOrderItems({ serviceorder, productsById, mountProduct, userSeller }: Mapping) {
  const { items } = serviceorder
  const totalCents = toCents(serviceorder.totalserviceorder)
  if (items.length === 0) throw new Error('A OS não tem itens para cobrar.')
  if (items.some(item => !item.idserviceorderitem || !item.idproduct)) {
    throw new Error(`A OS veio com um item sem identificação. ${CHECK_AT_PORTAL}`)
  }
  // A total of zero is refused even when the items agree with it. Items of 3.33 and 6.67 pass
  // against 10.00, as 333 + 667 = 1000.
  if (totalCents <= 0 || sumBy(items, item => toCents(item.totalitem)) !== totalCents) {
    throw new Error(`A soma dos itens da OS não fecha com o total dela. ${CHECK_AT_PORTAL}`)
  }

  const lines: SaleProduct[] = []
  // toSorted makes a copy, so the order's own list keeps its sequence while the lines follow
  // sequential.
  for (const item of items.toSorted((a, b) => a.sequential - b.sequential)) {
    const product = checkProduct(item, productsById.get(item.idproduct))
    // The order of the spreads matters: the agreed values and the computed amounts come after the
    // mounted product, so they replace its catalogue price and promotions.
    lines.push({
      ...(await mountProduct(product)),
      ...AGREED,
      ...computeValues(item),
      item_kind: isServiceKind(product.item_kind) ? 'service' : 'product',
      id_service_order_item: item.idserviceorderitem,
      ...(userSeller && { iduserseller: userSeller.iduser, userseller_name: userSeller.name }),
    })
  }
  // The surcharge is added to the net amount separately. For 3 × 3.33 billed at 10 that is 999 + 1
  // = 1000.
  if (sumBy(lines, line => getLineNetCents(line) + toCents(line.total_surcharge)) !== totalCents) {
    throw new Error(`A soma dos itens da OS no caixa não fecha com o total dela. ${CHECK_AT_PORTAL}`)
  }
  return lines
}

/**
 * An empty name falls through as a missing one does: first to the reference, then to a plain word.
 */
const nameItem = (item: ServiceOrderItem) => `item "${item.productname || item.productreference || 'item'}" da OS`

function checkProduct(item: ServiceOrderItem, product: ProductRecord | undefined): ProductRecord {
  if (!product) throw new Error(`O ${nameItem(item)} não existe no cadastro deste caixa. ${SYNCHRONIZE}`)
  if (!product.active) throw new Error(`O ${nameItem(item)} está inativo no cadastro deste caixa.`)
  const isService = item.itemkind === 'service'
  // A disagreement in either direction is refused. An itemkind other than "service" counts as a
  // product.
  if (isService !== isServiceKind(product.item_kind)) {
    const kind = isService ? 'serviço' : 'produto'
    throw new Error(
      `O ${nameItem(item)} é um ${kind}, mas o cadastro deste caixa o trata de outra forma. ${SYNCHRONIZE}`,
    )
  }
  return product
}

/** The checkout multiplies a price in whole cents; the one cent by which that may miss the item's total goes onto the line. */
function computeValues(item: ServiceOrderItem) {
  const { quantity, unitprice } = item
  // Written as negations so that NaN fails too, since each comparison with it is false. A price of
  // zero is allowed, a quantity of zero is not.
  if (!(quantity > 0) || !(unitprice >= 0))
    throw new Error(`O ${nameItem(item)} veio com quantidade ou preço inválido.`)
  // A price of 3.333 becomes 333 cents and then 3.33.
  const price = toCents(unitprice) / 100
  const discount = toCents(item.totaldiscount)
  const surcharge = toCents(item.totalsurcharge)
  // Positive when the order asks for more than the checkout computes: 1000 − (999 − 0 + 0) = 1. A
  // total of 10.01 would leave 2 and is refused below.
  const gap = toCents(item.totalitem) - (getLineGrossCents({ price, quantity }) - discount + surcharge)
  if (Math.abs(gap) > 1) {
    throw new Error(`O valor do ${nameItem(item)} não fecha com o cálculo do caixa. ${CHECK_AT_PORTAL}`)
  }
  // A negative gap raises the discount, a positive one the surcharge below. For 998 against 999
  // the gap is -1, which gives a discount of 0.01 and no surcharge.
  const total_discount = (discount + Math.max(0, -gap)) / 100
  const total_surcharge = (surcharge + Math.max(0, gap)) / 100
  // The unit amounts are derived from the corrected totals, so they include the cent as well.
  return {
    price,
    quantity,
    total_discount,
    unit_discount: perUnit(total_discount, quantity),
    total_surcharge,
    unit_surcharge: perUnit(total_surcharge, quantity),
  }
}
