import type { CreateSubject } from './Subject'
import { backOffice } from './subjects/backOffice'
import { buffetScale } from './subjects/buffetScale'
import { cards } from './subjects/cards'
import { cashier } from './subjects/cashier'
import { clumsiness } from './subjects/clumsiness'
import { counter } from './subjects/counter'
import { customers } from './subjects/customers'
import { documents } from './subjects/documents'
import { hurry } from './subjects/hurry'
import { marketplaces } from './subjects/marketplaces'
import { priceChecker } from './subjects/priceChecker'
import { promotions } from './subjects/promotions'
import { returns } from './subjects/returns'
import { selfCheckout } from './subjects/selfCheckout'
import { surprises } from './subjects/surprises'
import { tableTablet } from './subjects/tableTablet'
import { trades } from './subjects/trades'
import { waiterPad } from './subjects/waiterPad'

/** What the monkey knows of the shop. A new subject goes to the end, so that a seed keeps the rest of its store. */
export const SUBJECTS: readonly CreateSubject[] = [
  clumsiness,
  counter,
  cards,
  returns,
  documents,
  cashier,
  marketplaces,
  selfCheckout,
  waiterPad,
  promotions,
  customers,
  trades,
  hurry,
  backOffice,
  tableTablet,
  buffetScale,
  priceChecker,
  surprises,
]
