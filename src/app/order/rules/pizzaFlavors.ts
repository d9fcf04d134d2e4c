/** Which flavours a size of pizza offers, and whether a choice fits it. */

import { db } from '@/helper/Database/database'
import { toCents } from '@/sale/totals/splitCents'
import type { ChosenFlavor, PricedFlavor, SizeFlavors } from '@/type/pizza'

/** The active flavours that have a price in this size, in the menu's order; null for a product that is no pizza. */
export function getPizzaFlavorsForSize(idproduct: string | null | undefined): Promise<SizeFlavors | null> {
  if (!idproduct) return Promise.resolve(null)
  return db.transaction('r', [db.pizzasize, db.pizzaflavor, db.pizzaflavorprice, db.meta], async () => {
    const size = await db.pizzasize.get(idproduct)
    if (!size) return null
    const prices = await db.pizzaflavorprice.where({ idproduct }).toArray()
    const records = await db.pizzaflavor.bulkGet(prices.map(({ idpizzaflavor }) => idpizzaflavor))
    const flavors = prices
      .flatMap(({ idpizzaflavor, price }, index) => {
        const flavor = records[index]
        if (flavor?.active !== 1 || !(toCents(price) > 0)) return []
        const { name, description = null, displayorder } = flavor
        return { idpizzaflavor, name, description, displayorder, price_cents: toCents(price) }
      })
      .sort((a, b) => a.displayorder - b.displayorder || a.name.localeCompare(b.name, 'pt-BR'))
    const priceList = (await db.meta.get('pizzaCatalogPriceList'))?.value
    return { idproduct, maxflavors: size.maxflavors, flavors, idpricelist: priceList ? String(priceList) : null }
  })
}

/** The flavour with the name and the price that it has in this size; null when the size does not offer it. */
export function priceFlavor(chosen: ChosenFlavor, size: SizeFlavors | null): PricedFlavor | null {
  const offered = size?.flavors.find(({ idpizzaflavor }) => idpizzaflavor === chosen.idpizzaflavor)
  return offered ? { ...chosen, name: offered.name, price_cents: offered.price_cents } : null
}

export function validatePizzaFlavors(
  choice: readonly ChosenFlavor[] | undefined,
  size: SizeFlavors | null,
): { ok: true; flavors: PricedFlavor[] } | { ok: false; message: string } {
  if (!size || !choice?.length) return { ok: false, message: 'Escolha ao menos um sabor.' }
  if (choice.length > size.maxflavors) {
    return { ok: false, message: `Este tamanho aceita no máximo ${size.maxflavors} sabores.` }
  }
  const flavors: PricedFlavor[] = []
  for (const chosen of choice) {
    const flavor = priceFlavor(chosen, size)
    if (!flavor) return { ok: false, message: `O sabor ${chosen.name} não está mais disponível neste tamanho.` }
    flavors.push(flavor)
  }
  return { ok: true, flavors }
}

export interface RemovedFlavor extends ChosenFlavor {
  reason: string
}

/** What another size keeps of a choice, and why the rest leaves it. */
export function reconcilePizzaFlavors(choice: readonly ChosenFlavor[], size: SizeFlavors) {
  const kept: PricedFlavor[] = []
  const removed: RemovedFlavor[] = []
  for (const chosen of choice) {
    const flavor = priceFlavor(chosen, size)
    if (flavor && kept.length < size.maxflavors) kept.push(flavor)
    else {
      const reason = flavor ? `acima do limite de ${size.maxflavors} sabores` : 'sem preço neste tamanho'
      removed.push({ ...chosen, reason })
    }
  }
  return { kept, removed }
}
