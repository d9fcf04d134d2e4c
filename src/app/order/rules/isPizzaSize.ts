import { db } from '@/helper/Database/database'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'

/** A pizza is sold by its size: such a product needs flavours before it can be a line. */
export async function isPizzaSize(idproduct: string): Promise<boolean> {
  const readSizes = async () => new Set(await db.pizzasize.toCollection().primaryKeys())
  return (await readUntilChanged('pizzaSizes', ['pizzasize'], readSizes)).has(idproduct)
}
