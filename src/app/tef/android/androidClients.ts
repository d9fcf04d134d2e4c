/** On Android each TEF model is a plugin of the terminal's maker. */

import type { AppDispatch, AppState } from '@/core/store'
import { getNativePlugin } from '@/device/native/getNativePlugin'
import { removeMask } from '@/helper/Function/identifiers'
import { parseJson } from '@/helper/Function/json'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { maskCardNumbers } from '@/tef/maskCardNumbers'
import { getSiTefCnpj } from '@/tef/siTef/getSiTefCnpj'
import { type TefCardResult, UnansweredError } from '@/tef/TefCardResult'
import {
  getReversedType,
  getReversedValue,
  type ReversedPayment,
  type TefClient,
  type TefReceipts,
} from '@/tef/TefClient'
import { noteUnregisteredCharge } from '@/tef/tefPending'
import { watchPatience } from '@/tef/watchPatience'

type Fields = Record<string, unknown>

/**
 * What sets one maker's plugin apart from the others; createPluginClient turns it into a
 * TefClient.
 */
interface PluginDialect {
  name: 'ElginTEF' | 'GetNet' | 'ScopeTEF' | 'PayGo' | 'SiTef' | 'SiTefClover'
  /**
   * With 'both', request and answer are logged under keys ending in -input and -output; with
   * 'requests' only the request is, under a key without such an ending, like
   * startTransactionAndroid.
   */
  logs: 'both' | 'requests' | 'nothing'
  /** Tells who is asking: it stands before the fields of every request, and is all that the menu gets. */
  identify?: (state: AppState) => Fields
  describeReversal: (payment: ReversedPayment, state: AppState) => Fields
  /** The card's number comes in `extra`. */
  hasExtra?: boolean
  withoutAcquirer?: boolean
}

const byNsu = (payment: ReversedPayment) => ({
  paymentValue: getReversedValue(payment),
  paymentNsu: payment.card_nsu,
  paymentDate: payment.card_receipt_date,
})
const byControlCode = (payment: ReversedPayment) => ({ ...byNsu(payment), controlCode: payment.control_code })
/**
 * Builds on byControlCode, which builds on byNsu: a debit payment of 9 with NSU 7 and control code
 * C gives paymentType 'debit-card', paymentValue 9, paymentNsu '7' and controlCode 'C', besides
 * the receipt date. A field added to byNsu thus reaches every model but PayGo.
 */
const byType = (payment: ReversedPayment) => ({ paymentType: getReversedType(payment), ...byControlCode(payment) })
const byAuthorization = (payment: ReversedPayment, { SceneSale }: AppState) => ({
  paymentValue: getReversedValue(payment),
  paymentType: getReversedType(payment),
  paymentInstallments: Math.trunc(Number(SceneSale.paymentInstallments)) || 1,
  paymentAcquirer: String(payment.acquirer ?? '').toUpperCase(),
  paymentNsu: payment.card_nsu,
  paymentAuthorizationCode: payment.card_authorization_code,
  paymentDateTime: `${payment.card_receipt_date} ${payment.card_receipt_time}`,
})

function identifyAtSiTef(state: AppState): Fields {
  const { sitefCompanyId, sitefAddress, sitefToken } = state.HelperSettings.tef
  return { sitefCompanyId, sitefAddress, sitefToken, storeCnpj: removeMask(getSiTefCnpj(state)) }
}

/**
 * The describing constants must stand above this object, which reads them as it is built;
 * createPluginClient may follow because function declarations are hoisted.
 */
export const ANDROID_CLIENTS = {
  elgin: createPluginClient({ name: 'ElginTEF', logs: 'both', describeReversal: byNsu, hasExtra: true }),
  getnet: createPluginClient({ name: 'GetNet', logs: 'both', describeReversal: byNsu, hasExtra: true }),
  scope: createPluginClient({ name: 'ScopeTEF', logs: 'both', describeReversal: byControlCode }),
  paygo: createPluginClient({ name: 'PayGo', logs: 'requests', describeReversal: byAuthorization }),
  sitef: createPluginClient({ name: 'SiTef', logs: 'both', identify: identifyAtSiTef, describeReversal: byType }),
  sitefclover: createPluginClient({
    name: 'SiTefClover',
    logs: 'nothing',
    identify: ({ HelperSettings }) => ({ storeCnpj: removeMask(HelperSettings.store.cnpj) }),
    describeReversal: byType,
    withoutAcquirer: true,
  }),
}

/**
 * Charge and reversal share `call`; the menu goes straight to awaitPlugin, so it isn't logged, and
 * a late answer to it is dropped.
 */
function createPluginClient({
  name,
  logs,
  identify,
  describeReversal,
  hasExtra,
  withoutAcquirer,
}: PluginDialect): TefClient {
  const write = (key: string, record: unknown) => {
    // The replacer hides the token at whatever depth it stands. `?? null` matters when the plugin
    // answers nothing: JSON.stringify(undefined) gives no text to mask.
    const text = JSON.stringify(record ?? null, (field, value) => (field === 'sitefToken' ? '***' : value), 2)
    writeLocalLog(name, key, maskCardNumbers(text))
  }
  async function call(dispatch: AppDispatch, operation: 'startTransaction' | 'cancelTransaction', request: Fields) {
    // Runs when the plugin answers after the operator gave up and the charge has already failed
    // for the sale. A late Pix of 9 is noted with paymentValue 9 even without an NSU; a debit card
    // with an empty NSU is not, nor is a reversal.
    const noteLate = (late: unknown) => {
      // The rest may hold the whole number of the card.
      const { card_nsu, card_authorization_code } = (asRecord(late) ?? {}) as TefCardResult
      // A card without an NSU was refused.
      if (operation === 'cancelTransaction' || !(card_nsu || request.paymentType === 'pix')) return
      const paymentData = { paymentValue: Number(request.paymentValue) }
      noteUnregisteredCharge({ result: { card_nsu, card_authorization_code }, paymentData })
    }
    if (logs !== 'nothing') write(`${operation}Android${logs === 'both' ? '-input' : ''}`, request)
    const answer = asRecord(await awaitPlugin(dispatch, getNativePlugin(name)[operation](request), noteLate))
    // Unpacked before the answer is logged, so that `extra` reaches neither the log nor the
    // caller.
    const result = answer && hasExtra ? unpackExtra(answer) : answer
    if (logs === 'both') write(`${operation}Android-output`, result)
    return result as TefCardResult | undefined
  }
  return {
    charge: (state, dispatch, { method, value, installments }) =>
      call(dispatch, 'startTransaction', {
        ...identify?.(state),
        paymentValue: value,
        paymentType: method.type,
        paymentInstallments: Math.trunc(Number(installments)),
        ...(!withoutAcquirer && { paymentAcquirer: String(method.acquirer ?? '').toUpperCase() }),
      }),
    reverse: (state, dispatch, payment) =>
      call(dispatch, 'cancelTransaction', { ...identify?.(state), ...describeReversal(payment, state) }),
    openMenu: async (state, dispatch) => {
      const menu = getNativePlugin(name).startAdministrativeMenu(identify?.(state))
      return asRecord(await awaitPlugin(dispatch, menu)) as TefReceipts | undefined
    },
  }
}

/** Answers what the plugin does, or fails once the operator has given it up: a plugin that hangs ends no call. */
function awaitPlugin<Answer>(
  dispatch: AppDispatch,
  call: Promise<Answer>,
  onLate?: (answer: Answer) => void,
): Promise<Answer> {
  const { givenUp, end } = watchPatience(dispatch, 'O TEF')
  // Stays open until `givenUp` aborts, so until then the plugin alone decides the race. The abort
  // handler then listens to the call once more for a late answer, and swallows a late failure,
  // which would otherwise be an unhandled rejection.
  const leaving = new Promise<never>((_resolve, reject) => {
    givenUp.addEventListener('abort', () => {
      call.then(onLate, () => {})
      reject(new UnansweredError('O TEF não respondeu.'))
    })
  })
  return Promise.race([call, leaving]).finally(end)
}

/**
 * `typeof null` is 'object' too, hence the second test; a text, a number or no answer becomes
 * undefined.
 */
function asRecord(answer: unknown): Fields | undefined {
  return typeof answer === 'object' && answer !== null ? (answer as Fields) : undefined
}

/**
 * Takes `extra` as JSON text or as an object. With numeroCartao 4123456789011122 the result gains
 * card_number with all 16 digits and card_bin 412345; without a number it only loses `extra`.
 * Masking is left to those who use the result.
 */
function unpackExtra({ extra, ...result }: Fields): Fields {
  const number = asRecord(typeof extra === 'string' ? parseJson(extra) : extra)?.numeroCartao
  return number ? { ...result, card_number: String(number), card_bin: String(number).slice(0, 6) } : result
}
