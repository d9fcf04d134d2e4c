/*
 * Lists the demo store's product categories and derives from them the type of their ids.
 */
import type { Row } from '../tables'

/**
 * "as const" keeps each reference as a literal type, while "satisfies" still checks the rows
 * without widening them.
 */
export const DEMO_CATEGORIES = [
  { reference: 'bebidas', name: 'Bebidas', color: '#2c6cab', catalogorder: 1 },
  { reference: 'diversos', name: 'Diversos', color: '#5d6470', catalogorder: 9 },
  { reference: 'doces', name: 'Doces e biscoitos', color: '#a2447c', catalogorder: 7 },
  { reference: 'frios', name: 'Frios e laticínios', color: '#e3b23c', catalogorder: 5 },
  { reference: 'hortifruti', name: 'Hortifruti', color: '#4b8b3b', catalogorder: 2 },
  { reference: 'lanches', name: 'Lanches', color: '#c4502a', catalogorder: 6, idproductionplace: 'cozinha' },
  { reference: 'limpeza', name: 'Limpeza', color: '#27888c', catalogorder: 8 },
  { reference: 'mercearia', name: 'Mercearia', color: '#8a5a34', catalogorder: 4 },
  { reference: 'padaria', name: 'Padaria', color: '#c98a2e', catalogorder: 3 },
] as const satisfies Row[]

/**
 * The union 'bebidas' | 'diversos' | … follows the list, so a removed category becomes a type
 * error wherever its id is still used.
 */
export type CategoryId = (typeof DEMO_CATEGORIES)[number]['reference']
