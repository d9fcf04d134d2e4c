import type { PortalState } from '../PortalState'
import { DEMO_CATEGORIES } from './categories'
import { completeRecord } from './completeRecord'
import { eanCode } from './eanCode'

const GOODS = [
  'Biscoito',
  'Arroz',
  'Sabonete',
  'Suco',
  'Iogurte',
  'Macarrão',
  'Chocolate',
  'Café',
  'Detergente',
  'Molho',
]
const KINDS = [
  'Tradicional',
  'Integral',
  'Morango',
  'Limão',
  'Coco',
  'Baunilha',
  'Ervas',
  'Suave',
  'Extra',
  'Caseiro',
  'Maracujá',
]
const SIZES = ['100 g', '250 g', '500 g', '1 kg', '200 ml', '500 ml', '1 L']

/** A large catalogue: p00001, p00002, … with names that a search can tell apart. */
export function manyProducts(state: PortalState, count: number): void {
  // With every field in it: a copy that only changes fields is ten times faster than one that adds some.
  const template = completeRecord('product', '', { name: '', idcategory: '' })
  for (let number = 1; number <= count; number += 1) {
    const reference = `p${String(number).padStart(5, '0')}`
    const kind = KINDS[Math.floor(number / GOODS.length) % KINDS.length]
    state.tables.put('product', reference, () => ({
      ...template,
      reference,
      name: `${GOODS[number % GOODS.length]} ${kind} ${SIZES[number % SIZES.length]} N${number}`,
      idcategory: DEMO_CATEGORIES[number % DEMO_CATEGORIES.length]?.reference,
      price: 1 + (number % 5000) / 100,
    }))
    state.tables.put('productcode', reference, () => ({
      reference,
      idproduct: reference,
      codetype: 'ean13',
      code: eanCode(String(789000000000 + number)),
      quantity: 1,
      created: '2025-01-02 08:00:00',
    }))
  }
}
