/*
 * Reads the categories and the products on offer from the local database and joins them in memory.
 * Products are sorted as one list before they are dealt out, so each category receives its own in
 * alphabetical order.
 */
import { db } from '@/helper/Database/database'
import type { ProductRecord } from '@/type/database'

export interface CatalogCategory {
  idcategory: string
  name: string
  products: ProductRecord[]
}

const ALPHABET = new Intl.Collator('pt-BR')

export function getDisplayName({ fancyname, name }: { fancyname?: string | null; name: string }): string {
  return fancyname || name
}

/** The menu: the categories that have something to offer, in the store's order. */
export async function loadCatalogCategories(): Promise<CatalogCategory[]> {
  const [categories, products] = await Promise.all([
    db.category.toArray(),
    db.product.where('[active+statuscatalog]').equals([1, 'active']).toArray(),
  ])
  // A Map keeps insertion order, so this sort decides the menu's order. A category without
  // catalogorder goes last.
  const menu = new Map(
    categories
      .sort((a, b) => Number(a.catalogorder ?? Number.MAX_VALUE) - Number(b.catalogorder ?? Number.MAX_VALUE))
      .map((category): [string, CatalogCategory] => [
        category.idcategory,
        { idcategory: category.idcategory, name: getDisplayName(category), products: [] },
      ]),
  )
  products.sort((a, b) => ALPHABET.compare(getDisplayName(a), getDisplayName(b)))
  // A product whose category is not in the map is left out.
  for (const product of products) menu.get(product.idcategory ?? '')?.products.push(product)
  return [...menu.values()].filter(category => category.products.length > 0)
}
