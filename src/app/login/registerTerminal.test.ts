// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { SceneInitialSetting } from '@/core/slices/SceneInitialSetting'
import { storage } from '@/core/storage'
import { type AppStore, createAppStore } from '@/core/store'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { uploadSettings } from '@/helper/Function/settings/uploadSettings'
import { nextNonFiscalNumber } from '@/payment/finalize/nextNonFiscalNumber'
import { openTestSale } from '@/sale/engine/openTestSale'
import { DEFAULT_SETTINGS, type HelperSettings, type SettingsPatch } from '@/type/HelperSettings'
import { DEMO_REGISTRATION } from '../../../standins/portal/demo/store'
import { stubShell } from '../../../standins/shell/stubShell'
import { keepLastNumbers } from './keepLastNumbers'
import { buildDefaultSettings, registerTerminal } from './registerTerminal'

test('a new terminal is drawn for its window', () => {
  vi.stubGlobal('innerWidth', 1366)
  vi.stubGlobal('innerHeight', 768)
  // The longer side, 1366, is not below 1300 but is below 1400, which gives 0.9.
  expect(buildDefaultSettings('7').general).toMatchObject({ applicationZoom: 0.9, fullScreen: true })
})

/** A value of its own for every setting, of the type that it has. */
function chooseEverySetting(): SettingsPatch {
  // The counter grows with every setting, booleans included, so no two numbers or texts are alike
  // and a value restored into the wrong key shows up. A null default gets a text as well.
  let count = 0
  const choose = (value: unknown) => {
    count += 1
    return typeof value === 'boolean' ? !value : typeof value === 'number' ? count : `valor ${count}`
  }
  const sections = Object.entries(DEFAULT_SETTINGS).map(([section, keys]) => [
    section,
    Object.fromEntries(Object.entries(keys ?? {}).map(([key, value]) => [key, choose(value)])),
  ])
  return Object.fromEntries(sections)
}

/** A new disk has neither the catalogue nor the marketplaces' permissions of the old one. */
const withoutRunOfItsOwn = ({ system, server, synchronization, ifood, food99, ...chosen }: HelperSettings) => chosen

/**
 * Fills the form, registers and returns the settings that result, whether or not the Portal
 * reports the number as in use.
 */
async function register({ dispatch, getState }: AppStore) {
  const form = { storeCnpj: DEMO_REGISTRATION.cnpj, storeToken: DEMO_REGISTRATION.token, storeReference: '' }
  dispatch(SceneInitialSetting.updateReducer({ ...form, terminalNumber: 7, terminalNickname: 'Caixa 7' }))
  // Not awaited yet: the registration may stop at the replacement dialog, which has to be answered
  // below first.
  const registered = dispatch(registerTerminal())
  const isDone = () => getState().HelperSettings.system.initialized
  // Waits for whichever comes first, a finished registration or an open dialog.
  await expect.poll(() => isDone() || getState().HelperDialog.dialogs.length).toBeTruthy()
  // The new disk makes it another computer, which takes the place of the old one.
  getState().HelperDialog.dialogs[0]?.buttons[1]?.onClick?.()
  await registered
  return getState().HelperSettings
}

test('a checkout whose disk was lost has its settings back once it is registered again', async () => {
  await openTestSale()
  const first = createAppStore()
  // These two sections are kept from the real registration and saved again below. Invented values
  // would replace the identifiers under which the settings are uploaded.
  const { server, system } = await register(first)
  const { general, fiscal, ...sections } = chooseEverySetting()
  // The number is typed as 7 but stored as a string, so the expected value has to be '7'.
  const named = { ...general, terminalNumber: '7', terminalNickname: 'Terminal 7' }
  // Nothing here reads the store's certificate.
  const open = { ...fiscal, certificateContent: null, certificatePemContent: null, certificatePassword: null }
  await first.dispatch(saveSettings({ ...sections, general: named, fiscal: open, server, system }))
  await first.dispatch(uploadSettings())
  const chosen = withoutRunOfItsOwn(first.getState().HelperSettings)

  // The local copy is gone and a fresh store takes over, so equality can come only from what the
  // Portal gives back.
  storage.clear()
  expect(withoutRunOfItsOwn(await register(createAppStore()))).toEqual(chosen)
})

test('what was sold after a copy that was put back keeps its numbers', async () => {
  const { dispatch, getState } = await openTestSale({ settings: { general: { terminalNumber: 3 } } })
  const seriesNumbers = { sale: 300_041, service: 300_007 }
  // A signal one minute ahead is newer than one the database could have recorded by now, so the
  // mark applies.
  const mark = { signal: Date.now() + 60_000, nextNumber: 58, nextBudgetNumber: 12, seriesNumbers }
  // The other shell commands answer undefined; the mark is all that this test supplies.
  stubShell(async name => (name === 'read_data_mark' ? mark : undefined))
  await dispatch(keepLastNumbers())
  // Read after the dispatch, since the settings taken before it would still hold the old numbers.
  const settings = getState().HelperSettings
  // The series marks hold the last number used, so 300041 is followed by 300042, padded to eight
  // digits. The budget and fiscal marks already hold the next number and are expected unchanged.
  expect(await nextNonFiscalNumber('sale', settings)).toBe('00300042')
  expect(await nextNonFiscalNumber('service', settings)).toBe('00300008')
  expect(settings.budget.nextBudgetNumber).toBe(12)
  expect(settings.fiscal.nextDocumentNumber65).toBe(58)
})
