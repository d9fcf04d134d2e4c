/** What a pizza is made of is an object in the sale, and JSON text wherever its line travels. */

import { normalizeJsonObject, parseJsonObject } from '@/helper/Function/json'

export function withSerializedPizzaSnapshot<Line extends { pizzasnapshot?: unknown }>(line: Line) {
  return { ...line, pizzasnapshot: normalizeJsonObject(line.pizzasnapshot) }
}

export function withParsedPizzaSnapshot<Line extends { pizzasnapshot?: unknown }>(line: Line) {
  return { ...line, pizzasnapshot: parseJsonObject(line.pizzasnapshot) }
}
