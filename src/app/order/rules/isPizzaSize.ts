import { db } from '@/helper/Database/database'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'
import type { HelperSettings } from '@/type/HelperSettings'
import { SALEMODEL_SELFCHECKOUT } from '@/type/sale'

const readPizzaSizes = () =>
  readUntilChanged('pizzaSizes', ['pizzasize'], async () => new Set(await db.pizzasize.toCollection().primaryKeys()))

/** A pizza is sold by its size: such a product needs flavours before it can be a line. */
export async function isPizzaSize(idproduct: string): Promise<boolean> {
  return (await readPizzaSizes()).has(idproduct)
}

/** The products that no guest is offered at a self-checkout: he can't put a pizza together there. */
export async function readHiddenPizzas({ general }: HelperSettings): Promise<ReadonlySet<string>> {
  return general.saleModel === SALEMODEL_SELFCHECKOUT ? readPizzaSizes() : new Set()
}
