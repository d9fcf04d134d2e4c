/*
 * Reads the sizes, flavours and prices side by side and joins them in memory into one map from
 * size to lowest price. The read goes through readUntilChanged, under its own key and with the
 * names of the three tables that the result depends on.
 */
import { db } from '@/helper/Database/database'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'

/** What the cheapest flavour of each pizza size costs, in cents; null for a size without flavours. */
export type PizzaStartingPrices = ReadonlyMap<string, number | null>

export function getPizzaStartingPrices(): Promise<PizzaStartingPrices> {
  return readUntilChanged('pizzaStartingPrices', ['pizzasize', 'pizzaflavor', 'pizzaflavorprice'], async () => {
    const [sizes, flavors, prices] = await Promise.all([
      db.pizzasize.toArray(),
      db.pizzaflavor.toArray(),
      db.pizzaflavorprice.toArray(),
    ])
    const offered = new Set(flavors.filter(({ active }) => active === 1).map(({ idpizzaflavor }) => idpizzaflavor))
    const getCheapest = (size: string) => {
      const cents = prices
        .filter(({ idproduct, idpizzaflavor, price }) => idproduct === size && price > 0 && offered.has(idpizzaflavor))
        .map(({ price }) => Math.round(price * 100))
      // Math.min of nothing is Infinity, so a size without a priced, active flavour needs its own
      // answer.
      return cents.length ? Math.min(...cents) : null
    }
    return new Map(sizes.map(({ idproduct }) => [idproduct, getCheapest(idproduct)]))
  })
}
