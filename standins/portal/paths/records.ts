import type { Handler, Paths } from '../answer'
import { asList } from '../asList'

/** Keeps what the terminals report, for whoever looks into it. */
const keepEach =
  (table: string): Handler =>
  (state, { fields }) => {
    state.change(table, asList(fields[table]))
    return {}
  }

const keepWhole =
  (table: string): Handler =>
  (state, { fields }) => {
    state.keep(table, fields)
    return {}
  }

export const records: Paths = {
  'POST /synchronize/uselessnumber': keepEach('uselessnumber'),
  'POST /synchronize/suspiciousaction': keepEach('suspiciousaction'),
  'POST /synchronize/saleliveevent': keepEach('saleliveevent'),
  'POST /synchronize/verantis': (state, { fields }) => {
    state.change('verantis', JSON.parse(String(fields.verantis ?? '[]')))
    return {}
  },
  'POST /device/diagnostic': keepWhole('diagnostic'),
  'POST /logerror': keepWhole('logerror'),
  'POST /send-email': keepWhole('email'),
}
