import { db } from '@/helper/Database'

/** A pizza is sold by its size: such a product needs flavours before it can be a line. */
export async function isPizzaSize(idproduct: string): Promise<boolean> {
  return (await db.pizzasize.get(idproduct)) !== undefined
}
