import type { Row } from '../tables'

const FLAVORS = [
  { reference: 'calabresa', name: 'Calabresa', description: 'Calabresa e cebola', prices: [42, 52] },
  { reference: 'frango', name: 'Frango com Requeijão', description: 'Frango desfiado e requeijão', prices: [45, 56] },
  { reference: 'marguerita', name: 'Marguerita', description: 'Mussarela, tomate e manjericão', prices: [44, 54.9] },
  { reference: 'mussarela', name: 'Mussarela', description: 'Mussarela e orégano', prices: [39.9, 49.9] },
  { reference: 'portuguesa', name: 'Portuguesa', description: 'Presunto, ovo, cebola e azeitona', prices: [46, 58] },
]
const SIZES = [
  { reference: 'pizza-media', maxflavors: 2, displayorder: 1 },
  { reference: 'pizza-grande', maxflavors: 3, displayorder: 2 },
]

/** Two sizes, five flavours, and the price of each flavour in each size. */
export const DEMO_PIZZAS: Record<'pizzasize' | 'pizzaflavor' | 'pizzaflavorprice', Row[]> = {
  pizzasize: SIZES.map(({ reference, ...size }) => ({ idproduct: reference, idpizzasize: reference, ...size })),
  pizzaflavor: FLAVORS.map(({ reference, name, description }, index) => ({
    idpizzaflavor: reference,
    name,
    description,
    displayorder: index + 1,
    active: 1,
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
