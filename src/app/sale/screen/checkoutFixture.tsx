import type { ReactElement } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { ToastContainer, toast } from 'react-toastify'
import { onTestFinished, vi } from 'vitest'
import { CashierHistoryDialog } from '@/cashier/screen/CashierHistoryDialog'
import { CashMovementWizard } from '@/cashier/screen/CashMovementWizard'
import { DialogHost } from '@/core/dialog/DialogHost'
import { PermissionPrompt } from '@/core/permission/PermissionPrompt'
import { startRecord } from '@/core/shell'
import { storage } from '@/core/storage'
import type { AppStore } from '@/core/store'
import { AppThemeProvider } from '@/core/theme/AppThemeProvider'
import { ValueGetterKeypad } from '@/core/valueGetter/ValueGetterKeypad'
import { db } from '@/helper/Database/database'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { sleep } from '@/helper/Function/sleep'
import { waitForDocumentSearch } from '@/sale/engine/document/searchDocuments'
import { choosePaymentMethod } from '@/sale/input/choosePaymentMethod'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { openKeyboard } from '@/sale/input/keyboardFixture'
import { areKeysKept, isSaleBusy } from '@/sale/input/saleGate'
import { tellLostText } from '@/sale/item/tellLostText'
import type { SettingsPatch } from '@/type/HelperSettings'
import { KEY_ACTIONS, type KeyAction } from '@/type/keyActions'
import { SALEMODEL_CATEGORIZED } from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'
import { startCardTerminal } from '../../../../standins/card'
import { SaleScene } from './SaleScene'

/** The pauses of the program and of the hand pass several times faster, from the first test of a file to its last. */
vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance', 'Date'] })
setInterval(() => vi.advanceTimersByTime(5), 1)

/**
 * A pause of the hand passes at once, a millisecond a turn: what reads the database meanwhile gets as many turns on a busy
 * machine. Whoever waits for the network needs the real clock.
 */
async function pause(ms: number) {
  for (let passed = 0; passed < ms; passed += 1) {
    vi.advanceTimersByTime(1)
    await new Promise(resolve => setImmediate(resolve))
  }
}

export type Checkout = Awaited<ReturnType<typeof openCheckout>>

const METHODS = [
  { idpaymentmethod: 'credit', name: 'Crédito', type: 'credit-card', tefmodel: 'paygo' },
  { idpaymentmethod: 'cash', name: 'Dinheiro', type: 'cash', allowchange: 1, cashierincome: 1 },
  { idpaymentmethod: 'parts', name: 'Parcelado', type: 'credit-card', tefmodel: 'paygo', installments: 6 },
  { idpaymentmethod: 'machine', name: 'Maquininha', type: 'credit-card', requirensu: 1 },
  { idpaymentmethod: 'pix', name: 'Pix', type: 'pix', mercadopago: 1 },
  { idpaymentmethod: 'covenant', name: 'Convênio', type: 'covenant' },
  { idpaymentmethod: 'cashback', name: 'Cashback', type: 'cashback' },
  { idpaymentmethod: 'named', name: 'Vale', type: 'other', requirecustomer: 1 },
  { idpaymentmethod: 'exchange', name: 'Vale-troca', type: 'exchange' },
  { idpaymentmethod: 'deposit', name: 'Sinal', type: 'customer-order' },
].map((method, sequence) => ({ ...method, sequence, active: 1 as const }))

/** A window is read before it is answered. */
const READING_MS = 520
const HAND_MS = 45
const REST_MS = 600

const UNIQUE =
  /[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}|\d{4}-\d\d-\d\d[T ][\d:.]+Z?|(\d\d\/\d\d\/\d{4} )?\d\d:\d\d:\d\d|\b\d{13}\b|protected:[^"\\]+/g
/** The text of each field by its whole name, but for what is never the same twice. */
export function flatten(value: unknown, without: ReadonlySet<string>): Map<string, string> {
  const texts = new Map<string, string>()
  const add = (part: unknown, name: string) => {
    const isRecord = typeof part === 'object' && part !== null && !(part instanceof Date)
    const fields = isRecord ? Object.entries(part).filter(([key]) => !without.has(key)) : []
    for (const [key, field] of fields) add(field, `${name}.${key}`)
    if (fields.length > 0) return
    const text = isRecord ? 'empty' : (JSON.stringify(part) ?? 'undefined')
    texts.set(name, text.replaceAll('\\"', '"').replace(UNIQUE, '…'))
  }
  add(value, '')
  return texts
}

/** Each field that is another one now. */
export function compare(usual: Map<string, string>, seen: Map<string, string>): string[] {
  const names = [...new Set([...usual.keys(), ...seen.keys()])].filter(name => usual.get(name) !== seen.get(name))
  return names.map(name => {
    const [before, now] = [String(usual.get(name)), String(seen.get(name))]
    // Of a long text what stands around the first difference.
    const first = [...before].findIndex((character, index) => character !== now[index])
    const from = Math.max(0, first - 40)
    return `${name}: ${before.slice(from, from + 100)} → ${now.slice(from, from + 100)}`
  })
}

/** The test's window has no layout. */
class NoObserver {
  observe() {}
  unobserve() {}
  disconnect() {}
}

function openScene(store: AppStore): () => void {
  vi.stubGlobal('ResizeObserver', NoObserver)
  Element.prototype.scrollIntoView ??= () => {}
  Element.prototype.scrollTo ??= () => {}
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  root.render(
    <Provider store={store}>
      <AppThemeProvider>
        <SaleScene />
        <PermissionPrompt onStrayScan={tellLostText} />
        <CashierHistoryDialog />
        <CashMovementWizard />
        <DialogHost />
        <ValueGetterKeypad />
      </AppThemeProvider>
    </Provider>,
  )
  return () => root.unmount()
}

/** Counts how often the operator is told that what he typed did not enter. The notices themselves are soon gone. */
export function countLostTexts(): () => number {
  let told = 0
  createRoot(document.body.appendChild(document.createElement('div'))).render(<ToastContainer />)
  toast.onChange(({ status, content }) => {
    const { children } = (content as ReactElement<{ children: string }>).props
    if (status === 'added' && children.includes('O que foi digitado não entrou')) told += 1
  })
  return () => told
}

const isAction = (word: string): word is KeyAction => word in KEY_ACTIONS

/** A counter with its screen, a keyboard and a card machine. For tests. */
export async function openCheckout(settings: SettingsPatch = {}) {
  window.history.pushState(null, '', '/Sale')
  const card = await startCardTerminal()
  onTestFinished(() => card.close())
  const counter = await openKeyboard({
    openWindow: openScene,
    settings: {
      system: { loaded: true, initialized: true },
      fiscal: { active: false },
      printer: { active: false },
      tef: card.settings('paygo') as SettingsPatch['tef'],
      ...settings,
    },
  })
  const { dispatch, getState, press: pressKey, portal } = counter
  Object.assign(startRecord, {
    relayAddress: `${portal.url}/relay`,
    pixProviderAddress: 'https://pix.example',
    companyRegistryAddress: portal.url,
    postalCodeAddress: portal.url,
  })
  await db.paymentmethod.bulkAdd(METHODS)

  async function settle() {
    await pause(HAND_MS)
    while (areKeysKept(getState) || isSaleBusy(getState)) await sleep(HAND_MS)
    if (getStatusTraits(getState().SceneSale.saleStatus).asks !== 'document') return
    // A busy machine lists the stored sales later than a hand would go on.
    const isTouched = getState().HelperSettings.general.saleModel === SALEMODEL_CATEGORIZED
    while (isTouched && !getState().SceneSale.showingDocumentFinder) await sleep(HAND_MS)
    await waitForDocumentSearch()
    await pause(REST_MS)
  }
  const touchMethod = (id: string) =>
    dispatch(choosePaymentMethod(METHODS.findIndex(({ idpaymentmethod }) => idpaymentmethod === id)))
  const touchButton = (text: string) => {
    // Those of a dialog lie in front.
    const buttons = ['.modal button', 'button'].flatMap(place => [...document.querySelectorAll<HTMLElement>(place)])
    const button = buttons.find(({ textContent }) => textContent.includes(text))
    if (!button)
      throw new Error(`No button "${text}" among ${buttons.map(({ textContent }) => textContent).join(', ')}`)
    button.click()
  }
  async function press(keys: string, wait: () => Promise<unknown>, look: (key: string) => void = () => {}) {
    for (const word of keys.split(' ').filter(Boolean)) {
      const isName = isAction(word) || /^([#!].+|F\d+|Enter|Escape|Backspace|Arrow\w+)$/.test(word)
      for (const key of isName ? [word] : word) {
        if (document.querySelector('.modal')) await pause(READING_MS)
        const isField = document.activeElement instanceof HTMLInputElement
        // What the veil covers takes nothing.
        if (getState().HelperLoading.show && (isField || key.startsWith('!'))) continue
        if (isAction(key)) dispatch(handleSaleKeyPress({ keyAction: key }))
        else if (key.startsWith('#')) touchMethod(key.slice(1))
        else if (key.startsWith('!')) touchButton(key.slice(1).replaceAll('_', ' '))
        else pressKey(key)
        await wait()
        look(key)
      }
    }
  }
  await settle()
  return {
    ...counter,
    card,
    settle,
    /**
     * "F5 Enter 100 EDIT_PRODUCT #cash !Sim": keys by their names; the bar's buttons by their actions, ways to pay by their
     * ids, other buttons by their text ("_" for a space); all else as it is typed.
     */
    operate: (keys: string, look?: (key: string) => void) => press(keys, settle, look),
    /** The same, without waiting for what the keys do. */
    hit: (keys: string) => press(keys, () => sleep(HAND_MS)),
    /** Whatever was answered has had its effect. */
    rest: () => sleep(REST_MS),
    /** Changes settings; the answered function changes them back. */
    async change(patch: SettingsPatch) {
      const before = getState().HelperSettings
      await dispatch(saveSettings(patch))
      const sections = Object.keys(patch) as (keyof SettingsPatch)[]
      return () => dispatch(saveSettings(Object.fromEntries(sections.map(name => [name, before[name]]))))
    },
    /** What stands on the screen and in the storage. */
    look(without: ReadonlySet<string>) {
      const { SceneSale, HelperDialog, HelperAskPermission, HelperLoading, ...state } = getState()
      // It keeps its last entry until the next one.
      const HelperValueGetter = state.HelperValueGetter.visible && state.HelperValueGetter
      const stored = Object.fromEntries(storage.keys().map(key => [key, storage.getItem(key)]))
      const screen = document.body.textContent
      const typed = [...document.querySelectorAll('input')].flatMap(({ value }) => value || [])
      return flatten(
        { SceneSale, HelperDialog, HelperAskPermission, HelperValueGetter, HelperLoading, stored, screen, typed },
        without,
      )
    },
  }
}
