// @vitest-environment jsdom
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { startRecord } from '@/core/shell'
import { dialogHide } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import { getUnsentSettingsKeys } from '@/helper/Function/settings/uploadSettings'
import { confirmAdvancedMode, openAdvancedMode, SECRET_MASK } from '@/settings/dialog/advancedMode'
import { clearSaleScreen } from '@/settings/dialog/clearMemory'
import { bindHotkey } from '@/settings/dialog/hotkeyEditing'
import { renewDeviceIdentity } from '@/settings/dialog/renewDeviceIdentity'
import { changeNumber } from '@/settings/field/changeField'
import { number } from '@/settings/field/fields'
import { activateIFood } from '@/settings/panel/activateIFood'
import { testBalance } from '@/settings/panel/testBalance'
import { synchronizeSettings } from '@/sync/download/synchronizeSettings'
import { hurry, openTestTerminal } from '@/sync/openTestTerminal'
import type { SettingsPatch, StoredSettings } from '@/type/HelperSettings'
import { saveSettingsScene } from './saveSettingsScene'
import { changeSettingsValues, loadSettingsScene, updateSettingsScene } from './workingCopy'

/**
 * Opens a terminal with the given settings, loads the scene into its store and adds short helpers.
 * copy reads the working copy that edit changes, saved reads the settings in force. They are
 * functions because a value read before a dispatch does not follow later changes, which the tests
 * use to compare before and after.
 */
async function openScene(settings: SettingsPatch & Record<string, Record<string, unknown>> = {}) {
  const terminal = await openTestTerminal({ settings })
  const { dispatch, getState, portal } = terminal
  /** Until then no other synchronization begins; one that outlives its test would send the next one's settings. */
  const endSynchronization = () => expect.poll(() => getState().HelperSynchronizer.synchronizingSettings).toBe(false)
  // Saving starts a synchronization that nobody awaits, so the portal has to stay open until it
  // has ended.
  onTestFinished(async () => {
    await endSynchronization()
    await portal.close()
  })
  dispatch(loadSettingsScene())
  return {
    ...terminal,
    edit: (patch: StoredSettings) => dispatch(changeSettingsValues(patch)),
    endSynchronization,
    copy: () => getState().SceneSettings.values,
    saved: () => getState().HelperSettings,
    dialog: () => getState().HelperDialog.dialogs[0],
    /** Saves, and waits until the Portal has it. */
    async save() {
      dispatch(saveSettingsScene())
      // saveSettingsScene returns before anything is sent; without this wait the next check would
      // come too early.
      await endSynchronization()
      // A synchronization that failed ends as well. Only the empty list tells that the changes
      // were sent.
      expect(getUnsentSettingsKeys()).toEqual([])
    },
  }
}

// Leaving the scene sets the hash to '#/Home'. The tests of a refusal expect it to be empty, so it
// must not carry over.
afterEach(() => {
  location.hash = ''
})

describe('saving', () => {
  test('keeps what changed elsewhere while the scene was open', async () => {
    const { edit, change, save, saved } = await openScene({ fiscal: { nextDocumentNumber65: 5 } })
    // Both edits share a section with a value that changes elsewhere below. If whole sections were
    // saved, nextDocumentNumber65 would go back from 9 to the 5 the scene was opened with.
    edit({ fiscal: { printDanfe55: true }, synchronization: { interval: 60 } })
    const meanwhile = {
      fiscal: { nextDocumentNumber65: 9 },
      ifood: { accessToken: 'renewed' },
      reseller: { phone: '1' },
      synchronization: { productSynchronizedAt: '2026-01-05 10:00:00' },
    }
    // Happens after the scene has taken its copy, so the working copy knows none of these values.
    await change(meanwhile)
    await save()
    expect(saved()).toMatchObject(meanwhile)
    expect(saved()).toMatchObject({ fiscal: { printDanfe55: true }, synchronization: { interval: 60 } })
    expect(location.hash).toBe('#/Home')
  })

  // The cases fail at different checks: 1000 is above 999, -1 is below 0, and the last one has a
  // valid series but falls at the next number, which is looked at only because
  // transmitSalesInContingency is on.
  test.each([
    { documentSeries65: 1000 },
    { documentSeries55: -1 },
    { transmitSalesInContingency: true, documentSeries65: 1, nextDocumentNumber65: '' },
  ])('refuses %o and stays', async fiscal => {
    const { edit, dispatch, saved } = await openScene()
    const before = saved()
    edit({ fiscal })
    dispatch(saveSettingsScene())
    // Compares references, so even replacing the settings with equal ones would fail.
    expect(saved()).toBe(before)
    expect(location.hash).toBe('')
  })

  test('without a network is not undone by the next change in the back office', async () => {
    const { portal, edit, dispatch, endSynchronization, saved } = await openScene()
    await portal.settings({ general: { paymentChangeLimit: 200 } })
    // Drops the next five calls. The count of exactly five further down shows that the terminal
    // gave up after them, so the 80 has not reached the Portal, which still holds 200.
    await portal.script({ path: '/device/settings', times: 5, drop: true })
    const stopHurrying = hurry()
    edit({ general: { paymentChangeLimit: 80 } })
    dispatch(saveSettingsScene())
    // The terminal hears later than the Portal that its last try has failed, too.
    await endSynchronization()
    expect(await portal.calls('/device/settings')).toHaveLength(5)
    stopHurrying()

    await portal.settings({ store: { saleMessage: 'Volte sempre' } })
    await dispatch(synchronizeSettings())
    // The unsent 80 has to win over the Portal's 200, while the message, which was not touched
    // here, still comes in. The last call must then carry both to the Portal.
    const both = { general: { paymentChangeLimit: 80 }, store: { saleMessage: 'Volte sempre' } }
    expect(saved()).toMatchObject(both)
    expect((await portal.calls('/device/settings')).at(-1)?.fields.settings).toMatchObject(both)

    // Once the 80 has been sent, its protection must end. If the key stayed noted as unsent, the
    // terminal would hold on to 80 and never take the 50.
    await portal.settings({ general: { paymentChangeLimit: 50 } })
    await dispatch(synchronizeSettings())
    expect(saved().general.paymentChangeLimit).toBe(50)
  })

  test('sends no older value over what the back office changed meanwhile', async () => {
    const { portal, dispatch, edit, save, saved } = await openScene()
    // Brings both sides to the same state first, so the message set next is a change that the
    // terminal has not fetched when it saves.
    await dispatch(synchronizeSettings())
    await portal.settings({ store: { saleMessage: 'Volte sempre' } })
    edit({ general: { paymentChangeLimit: 80 } })
    await save()
    await dispatch(synchronizeSettings())
    expect(saved()).toMatchObject({ general: { paymentChangeLimit: 80 }, store: { saleMessage: 'Volte sempre' } })
  })

  test('ends a presale-only screen that its model cannot show', async () => {
    const { edit, save, saved } = await openScene({ presale: { active: true, keepOnlyPreSaleWorking: true } })
    // Only the model is edited. The presale flag has to be cleared by the saving itself, because a
    // self-checkout is no counter.
    edit({ general: { saleModel: 'SALEMODEL_SELFCHECKOUT' } })
    await save()
    expect(saved().presale.keepOnlyPreSaleWorking).toBe(false)
  })

  test('ends a quotation-only screen with the self-checkout it was ticked for', async () => {
    const { edit, save, saved } = await openScene({
      general: { saleModel: 'SALEMODEL_SELFCHECKOUT' },
      budget: { active: true, keepOnlyBudgetWorking: true },
    })
    // Here the step from one model to the other counts: the flag is cleared because the model
    // before was the self-checkout and the new one is a counter.
    edit({ general: { saleModel: 'SALEMODEL_TRADITIONAL' } })
    await save()
    expect(saved().budget.keepOnlyBudgetWorking).toBe(false)
  })
})

test('a built-in printer sets its columns; a number below the least one is corrected, an empty one is not', async () => {
  const { edit, copy, dispatch } = await openScene()
  edit({ printer: { connection: 'manufacturer', address: 'gpos' } })
  // The 40 must not stick: with this printer the columns stay at '36', which is kept as text.
  edit({ printer: { columns: 40 } })
  expect(copy().printer?.columns).toBe('36')
  // Pairs of what is entered and what is stored with a least value of 1: -5 is raised to 1, and 57
  // passes unchanged.
  for (const [entered, stored] of [
    [-5, 1],
    ['', ''],
    [57, 57],
  ] as const) {
    dispatch(changeNumber(number('budget.nextBudgetNumber', '', { atLeast: 1 }), entered))
    expect(copy().budget?.nextBudgetNumber).toBe(stored)
  }
})

describe('the advanced mode', () => {
  test('shows no secret, keeps those left masked, and deletes no key', async () => {
    const { dispatch, getState, saved } = await openScene({
      fiscal: { cscValue: 'secret-1' },
      tef: { sitefToken: 'secret-2' },
    })
    dispatch(openAdvancedMode())
    const text = getState().SceneSettings.advancedText
    // Both secrets begin with this text, so one check covers the two.
    expect(text).not.toContain('secret-')
    const edited = JSON.parse(text)
    expect(edited.tef.sitefToken).toBe(SECRET_MASK)
    // Only this secret is typed anew. cscValue is left masked, and saving must bring back
    // 'secret-1' instead of storing the mask.
    edited.tef.sitefToken = 'typed'
    // A key missing from the text means no change, so the volume is still 1 after saving.
    delete edited.sound.volume
    dispatch(updateSettingsScene({ advancedText: JSON.stringify(edited) }))
    dispatch(confirmAdvancedMode())
    dispatch(saveSettingsScene())
    expect(saved()).toMatchObject({
      fiscal: { cscValue: 'secret-1' },
      tef: { sitefToken: 'typed' },
      sound: { volume: 1 },
    })
  })

  test('refuses what is no JSON', async () => {
    const { dispatch, getState, copy, dialog } = await openScene()
    const before = copy()
    dispatch(openAdvancedMode())
    dispatch(updateSettingsScene({ advancedText: '{' }))
    dispatch(confirmAdvancedMode())
    expect(dialog()?.text).toBeTruthy()
    // The same object as before, so nothing of the broken text got into the working copy. The
    // editor also stays open.
    expect(copy()).toBe(before)
    expect(getState().SceneSettings.showAdvancedMode).toBe(true)
  })
})

test('a renewal answered without an id leaves the registration alone', async () => {
  const { portal, dispatch, dialog, saved } = await openScene()
  const before = saved().server
  // The request itself succeeds, so the missing id is the only thing that can stop the renewal.
  await portal.script({ path: '/device/renew-identity', times: 1, body: { iddevice: '' } })
  dispatch(renewDeviceIdentity())
  // Taken out before the dialog is hidden, since dialogs[0] no longer leads to it afterwards.
  // Calling it by hand gives a promise to wait for.
  const confirm = dialog()?.buttons[0]?.onClick
  dispatch(dialogHide())
  await confirm?.()
  expect(dialog()?.title).toBe('Não foi possível gerar a identificação')
  expect(saved().server).toEqual(before)
})

// idDocument makes the difference: with null the sale still counts as open and its payments are
// worth one audit entry, with 'stored' it is finished and gets none. The screen is emptied in both
// cases.
test.each([
  { name: 'an open sale with payments is audited as cancelled', idDocument: null, audits: 1 },
  { name: 'a finished one is left alone', idDocument: 'stored', audits: 0 },
])('clearing the sale screen before it was opened: $name', async ({ idDocument, audits }) => {
  const { db, dispatch, getState } = await openScene()
  const paymentList = [{ total_payment: 5, paymentmethod_name: 'Dinheiro' }]
  storage.setItem(
    'lastSceneSaleState',
    JSON.stringify({ saleStatus: 'STATUS_WAITING_PAYMENT_METHOD', paymentList, idDocument }),
  )
  // The sale exists only in the storage at this point, so the clearing has to read it there to
  // know what to audit.
  await dispatch(clearSaleScreen())
  expect(await db.suspiciousaction.count()).toBe(audits)
  expect(getState().SceneSale.paymentList).toEqual([])
  expect(storage.getItem('lastSceneSaleState')).toBeNull()
})

test('the search by name shares its key with no other action', async () => {
  const { dispatch, edit, copy } = await openScene()
  edit({ hotkey: { SEARCH_PRODUCT_BY_NAME: 200, EDIT_PRODUCT: 201, MENU_REPORT: '53' } })
  // Key 101 is stored as 53, as the last check shows, and so meets MENU_REPORT. That one holds
  // '53' as text, so the comparison has to work across both types. Two ordinary actions may share
  // a key: the conflict is reported, not refused.
  expect(dispatch(bindHotkey('MENU_IFOOD', 101))).toMatchObject({
    isRefused: false,
    conflicts: expect.arrayContaining(['MENU_REPORT']),
  })
  // The refusal works both ways: another action cannot take the 200 of the search, and the search
  // cannot take 53, which is in use.
  expect(dispatch(bindHotkey('EDIT_PRODUCT', 200))?.isRefused).toBe(true)
  expect(dispatch(bindHotkey('SEARCH_PRODUCT_BY_NAME', 53))?.isRefused).toBe(true)
  // Null means that nothing was bound; EDIT_PRODUCT keeps its 201.
  expect(dispatch(bindHotkey('EDIT_PRODUCT', 229))).toBeNull()
  expect(copy().hotkey).toMatchObject({ EDIT_PRODUCT: 201, MENU_IFOOD: 53, SEARCH_PRODUCT_BY_NAME: 200 })
})

test("the weight of a cancelled test is not shown as the next one's", async () => {
  const { dispatch, getState, dialog } = await openScene()
  // Each reading leaves its resolve function here, so the test decides when a scale answers and in
  // which order.
  const answers: ((kilograms: number) => void)[] = []
  const readWeight = () => new Promise<number>(resolve => answers.push(resolve))
  const first = dispatch(testBalance('balance', readWeight))
  dispatch(updateSettingsScene({ scaleTest: null }))
  const second = dispatch(testBalance('securityBalance', readWeight))
  // The first weight arrives while the second test is waiting. It must neither open a dialog nor
  // remove the mark of the second test.
  answers[0]?.(0.75)
  await first
  expect(dialog()).toBeUndefined()
  expect(getState().SceneSettings.scaleTest).not.toBeNull()
  answers[1]?.(1.25)
  await second
  // Three decimals with a comma: 1.25 becomes 1,250.
  expect(dialog()?.text).toContain('Peso capturado: <b>1,250</b>')
})

test.each([
  { name: 'replaces the tokens and opens the page', address: 'https://example.test/code', isStored: true },
  { name: 'with an address that is no web page changes nothing', address: 'file:///etc', isStored: false },
])('an iFood authorization $name', async ({ address, isStored }) => {
  const { dispatch, getState, copy, change, save, saved } = await openScene({ ifood: { accessToken: 'valid' } })
  // Takes the place of the relay and answers each request alike. The headers allow the call from
  // the test page, which has another origin.
  const relay = createServer((_request, response) => {
    response.writeHead(200, {
      'Content-Type': 'application/json',
      'Access-Control-Allow-Origin': '*',
      'Access-Control-Allow-Headers': '*',
    })
    response.end(JSON.stringify({ authorizationCodeVerifier: 'verifier', verificationUrlComplete: address }))
  })
  // Port 0 lets the system choose a free port, so the address can be read only once the server
  // listens.
  await new Promise<void>(resolve => relay.listen(0, '127.0.0.1', resolve))
  startRecord.relayAddress = `http://127.0.0.1:${(relay.address() as AddressInfo).port}`
  // Keeps a real window from being opened and counts the calls.
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  onTestFinished(() => {
    relay.close()
    open.mockRestore()
  })

  // Not awaited at once: the loading flag is set before the first wait inside the thunk, and it
  // can be seen only while the request is under way.
  const asking = dispatch(activateIFood())
  expect(getState().SceneSettings.ifoodAuthorizationLoading).toBe(true)
  await asking
  // The address is checked before the working copy changes, so a refused one leaves the old token
  // and the switch as they were.
  expect(copy().ifood).toMatchObject(
    isStored
      ? { active: true, accessToken: null, authorizationCodeVerifier: 'verifier' }
      : { active: false, accessToken: 'valid' },
  )
  expect(open).toHaveBeenCalledTimes(isStored ? 1 : 0)
  expect(getState().SceneSettings.ifoodAuthorizationLoading).toBe(false)

  // The old authorization ends while the owner fetches the new code.
  await change({ ifood: { authorizationExpired: true } })
  await save()
  // The new authorization sets the flag to false, which equals its value when the scene was
  // opened. It is saved over the true from elsewhere only because activateIFood takes its keys out
  // of initialValues. Without a new authorization nothing of iFood was edited, and the true stays.
  expect(saved().ifood.authorizationExpired).toBe(!isStored)
})
