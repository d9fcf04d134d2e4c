/*
 * Derives the rows of three pizza tables from two short lists, once, when the module loads. Sizes
 * and flavours are crossed for the prices: 2 sizes by 7 flavours give 14 rows.
 */
import type { Row } from '../tables'

/**
 * The prices follow the order of SIZES: calabresa costs 42 as pizza-media and 52 as pizza-grande,
 * so reordering SIZES alone would swap them. A missing active counts as 1; trufada has 0 but still
 * gets its price rows.
 */
const FLAVORS = [
  { reference: 'calabresa', name: 'Calabresa', description: 'Calabresa e cebola', prices: [42, 52] },
  { reference: 'frango', name: 'Frango com Requeijão', description: 'Frango desfiado e requeijão', prices: [45, 56] },
  { reference: 'marguerita', name: 'Marguerita', description: 'Mussarela, tomate e manjericão', prices: [44, 54.9] },
  { reference: 'mussarela', name: 'Mussarela', description: 'Mussarela e orégano', prices: [39.9, 49.9] },
  { reference: 'portuguesa', name: 'Portuguesa', description: 'Presunto, ovo, cebola e azeitona', prices: [46, 58] },
  { reference: 'queijos', name: 'Quatro Queijos', description: 'Com gorgonzola', prices: [48, 59.9] },
  { reference: 'trufada', name: 'Trufada', description: 'Fora do cardápio', prices: [70, 89], active: 0 },
]
/**
 * Each reference is also that of a product in products.ts, since it serves as idproduct too.
 */
const SIZES = [
  { reference: 'pizza-media', maxflavors: 2, displayorder: 1 },
  { reference: 'pizza-grande', maxflavors: 3, displayorder: 2 },
]

/** Two sizes, their flavours, and the price of each flavour in each size. */
export const DEMO_PIZZAS: Record<'pizzasize' | 'pizzaflavor' | 'pizzaflavorprice', Row[]> = {
  pizzasize: SIZES.map(({ reference, ...size }) => ({ idproduct: reference, idpizzasize: reference, ...size })),
  pizzaflavor: FLAVORS.map(({ reference, name, description, active = 1 }, index) => ({
    idpizzaflavor: reference,
    name,
    description,
    displayorder: index + 1,
    active,
  })),
  pizzaflavorprice: SIZES.flatMap(({ reference: idproduct }, size) =>
    FLAVORS.map(({ reference: idpizzaflavor, prices }) => ({
      idpizzaflavorprice: `${idproduct}-${idpizzaflavor}`,
      idproduct,
      idpizzaflavor,
      price: prices[size],
    })),
  ),
}
