import type { Paths } from '../answer'
import { cashier } from './cashier'
import { catalogue } from './catalogue'
import { clubs } from './clubs'
import { customerOrders } from './customerOrders'
import { customers } from './customers'
import { documents } from './documents'
import { fiscal } from './fiscal'
import { food99 } from './food99'
import { ifood } from './ifood'
import { presales } from './presales'
import { production } from './production'
import { products } from './products'
import { records } from './records'
import { registration } from './registration'
import { requests } from './requests'
import { returnables } from './returnables'
import { serviceOrders } from './serviceOrders'
import { settings } from './settings'

/** Every path of the device API, by method and path. */
export const PATHS: Paths = {
  ...registration,
  ...settings,
  ...catalogue,
  ...products,
  ...customers,
  ...clubs,
  ...cashier,
  ...documents,
  ...fiscal,
  ...records,
  ...requests,
  ...presales,
  ...production,
  ...returnables,
  ...serviceOrders,
  ...customerOrders,
  ...ifood,
  ...food99,
}
