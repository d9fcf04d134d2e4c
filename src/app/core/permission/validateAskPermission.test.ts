/*
 * Runs permission requests against a real store and an in-memory IndexedDB, from the question to
 * the grant, refusal or cancellation. A test opens a request, fills in the fields through the
 * reducer and lets the validation decide; `outcome` shows which callback ran, and the store's
 * state shows the error and whether the prompt is still open. The users, the logged operator and
 * the store are set up anew before each test, while the table of recorded denials is cleared only
 * by the test that reads it.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { type AppStore, createAppStore } from '@/core/store'
import { db } from '@/helper/Database/database'
import { md5Hex, sha256Hex } from '@/helper/Function/digests'
import { sleep } from '@/helper/Function/sleep'
import type { UserRecord } from '@/type/database'
import {
  askDiscountLimitPermission,
  askPermission,
  cancelAskPermission,
  updateAskPermissionReducer,
} from './askPermission'
import { validateAskPermission } from './validateAskPermission'

const password = md5Hex('1234')
/**
 * Ana is logged in and holds no permission flag, so a request for a named permission opens the
 * prompt.
 */
const OPERATOR: UserRecord = { iduser: 'ana', name: 'Ana', identificator: 'ana', password: md5Hex('1') }
/**
 * The records hold digests of the password and the badge, while the tests type the plain values.
 */
const ACTIVE: UserRecord = {
  iduser: 'a',
  name: 'Alice',
  identificator: 'alice',
  password,
  badgecode: sha256Hex('CRACHA-07'),
  can_cancel_item: 1,
  can_apply_discount_item: 1,
  max_discount_percent: 9.996,
}
/**
 * Bruno keeps Alice's password and permissions, so only his inactive state can be the reason for
 * refusing him.
 */
const DISMISSED: UserRecord = {
  ...ACTIVE,
  iduser: 'b',
  identificator: 'bruno',
  badgecode: sha256Hex('CRACHA-08'),
  active: 0,
  can_login_terminal: 0,
}
/**
 * Without a badge of his own, he would otherwise share Alice's, and her scan would match two
 * users.
 */
const ADMINISTRATOR: UserRecord = {
  ...ACTIVE,
  iduser: 'adm',
  identificator: 'adm',
  badgecode: null,
  usertype: 'administrator',
}

let store: AppStore
let outcome: string
beforeEach(async () => {
  store = createAppStore()
  outcome = 'waiting'
  storage.setItem('loggedUser', JSON.stringify(OPERATOR))
  await db.user.clear()
  await db.user.bulkPut([OPERATOR, ACTIVE, DISMISSED, ADMINISTRATOR])
})

const ask = (permission: string | null, requiredIduser: string | null = null) =>
  store.dispatch(
    askPermission(
      permission,
      user => {
        outcome = `granted by ${user.iduser}`
      },
      () => {
        outcome = 'refused'
      },
      null,
      requiredIduser,
    ),
  )
/**
 * Fills the fields as the prompt does and gives back the error left in the state, which is empty
 * after a grant.
 */
const answer = async (login: string, typedPassword = '', scanned = false) => {
  store.dispatch(updateAskPermissionReducer({ login, password: typedPassword }))
  await store.dispatch(validateAskPermission(scanned))
  return store.getState().HelperAskPermission.error
}

const INACTIVE = 'Usuário inativo nesta loja. Peça para reativar no Portal ou no ERP.'
const CASES = [
  { name: 'login and password', login: 'alice', password: '1234', granted: 'a' },
  { name: 'both in the login field', login: 'alice:1234', granted: 'a' },
  { name: 'a badge', login: 'CRACHA-07', granted: 'a' },
  { name: 'a wrong password', login: 'alice', password: '4321', error: 'Usuário ou senha incorretos.' },
  { name: 'a login alone', login: 'alice', error: 'Informe o usuário e a senha.' },
  { name: 'a user without the permission', login: 'ana', password: '1', error: 'Sem permissão para essa ação.' },
  { name: 'somebody who left the store', login: 'bruno', password: '1234', error: INACTIVE },
  { name: 'the badge of somebody who left', login: 'CRACHA-08', error: INACTIVE },
]
for (const { name, login, password: typed, granted, error = '' } of CASES) {
  test(`${name}: ${granted ? 'goes on' : 'is refused'}`, async () => {
    ask('can_cancel_item')
    expect(await answer(login, typed)).toBe(error)
    // A refused answer calls neither callback: the outcome stays "waiting" and the prompt stays
    // open for another try.
    expect(outcome).toBe(granted ? `granted by ${granted}` : 'waiting')
    expect(store.getState().HelperAskPermission.visible).toBe(!granted)
  })
}

test('who holds the permission is not asked, unless somebody else is required', async () => {
  storage.setItem('loggedUser', JSON.stringify(ACTIVE))
  ask('can_cancel_item')
  expect(outcome).toBe('granted by a')
  // The outcome already reads "granted by a" here, so the open prompt is what shows that Alice was
  // not let through by her own permission.
  ask('can_cancel_item', 'ana')
  expect(store.getState().HelperAskPermission.visible).toBe(true)
  expect(await answer('alice', '1234')).toBe('Informe a senha do operador que fez o fechamento.')
  // The administrator is accepted in place of the required operator, where Alice was refused
  // despite her permission.
  await answer('adm', '1234')
  expect(outcome).toBe('granted by adm')
})

test('where a badge is asked for, a typed password counts from an administrator only', async () => {
  const { general } = store.getState().HelperSettings
  store.dispatch({ type: 'HELPER_SETTINGS', data: { general: { ...general, requireBadgeScanOnPermission: true } } })
  ask('*')
  expect(await answer('alice', '1234')).toBe('Passe o crachá no leitor para liberar.')
  // The third argument marks the answer as scanned, which is what the typed password above lacked.
  await answer('CRACHA-07', '', true)
  expect(outcome).toBe('granted by a')
  ask('*')
  await answer('adm', '1234')
  expect(outcome).toBe('granted by adm')
})

test('whoever goes on typing behind his password waits for no disk', async () => {
  ask('can_cancel_item')
  // This refused answer comes while the user table is still free; the next one has to be granted
  // while it is blocked.
  await answer('alice', '4321')
  const users = db.backendDB().transaction('user', 'readwrite').objectStore('user')
  let isBusy = true
  // Each count asks for the next one as it succeeds, which keeps the readwrite transaction open.
  // IndexedDB holds back other transactions on the same store until it ends.
  const write = () => {
    if (isBusy) users.count().onsuccess = write
  }
  write()
  // Not awaited, because an answer that needed the blocked table would not settle before `isBusy`
  // is cleared.
  void answer('alice', '1234')
  await sleep(100)
  isBusy = false
  expect(outcome).toBe('granted by a')
})

test('a request that was given up is not granted by a late answer', async () => {
  ask('can_cancel_item')
  store.dispatch(updateAskPermissionReducer({ login: 'alice', password: '1234' }))
  // The validation is started but not awaited, so the cancellation overtakes it. A late grant
  // would overwrite "refused".
  const validation = store.dispatch(validateAskPermission())
  store.dispatch(cancelAskPermission())
  expect(await validation).toBe(false)
  expect(outcome).toBe('refused')
})

/**
 * Alice's limit is 9.996 and the tolerance 0.005, which makes 10.001: enough for 10, too little
 * for 10.01. The tolerance does not help against the current percentage: 9.996 is not above 9.996,
 * so the last case is refused.
 */
const LIMITS = [
  { attemptedPercent: 10, currentPercent: 5, isAsked: true },
  { attemptedPercent: 10.01, currentPercent: 5, isAsked: false },
  { attemptedPercent: null, currentPercent: 9.996, isAsked: false },
]
for (const { isAsked, ...percents } of LIMITS) {
  test(`a discount of ${percents.attemptedPercent} % over ${percents.currentPercent} % ${isAsked ? 'can' : 'cannot'} be released`, async () => {
    // Leaves Alice as the only active user with the permission, so her limit alone decides.
    await db.user.delete('adm')
    const request = {
      ...percents,
      permissionType: 'can_apply_discount_item',
      limitOf: (user: UserRecord) => user.max_discount_percent ?? null,
      success: () => {},
      fail: () => {
        outcome = 'refused'
      },
    }
    await store.dispatch(askDiscountLimitPermission(request))
    expect([outcome, store.getState().HelperAskPermission.visible]).toEqual(
      isAsked ? ['waiting', true] : ['refused', false],
    )
    if (isAsked)
      expect(store.getState().HelperAskPermission.extraText).toBe(
        'Desconto de 10% acima do limite do operador (5%). Informe um usuário com limite maior para liberar.',
      )
  })
}

test('refused discounts are recorded: a missing right once a prompt, a limit with the user who has it', async () => {
  await db.suspiciousaction.clear()
  // Login and password go into the login field together, joined by a colon.
  const answerAs = (login: string) => {
    store.dispatch(updateAskPermissionReducer({ login, password: '' }))
    return store.dispatch(validateAskPermission())
  }
  ask('can_apply_discount_document')
  store.dispatch(cancelAskPermission())
  // This permission is no discount permission, so giving up leaves no record.
  ask('can_cancel_item')
  store.dispatch(cancelAskPermission())
  ask('can_apply_discount_item')
  // Two refused answers and the cancellation after them belong to one prompt and add a single
  // record.
  await answerAs('ana:1')
  await answerAs('ana:1')
  store.dispatch(cancelAskPermission())
  store.dispatch(
    askPermission('can_apply_discount_item', undefined, undefined, null, null, {
      forcePrompt: true,
      validateUser: () => 'Não',
    }),
  )
  await answerAs('alice:1234')

  const denials = (await db.suspiciousaction.toArray()).map(({ details }) => JSON.parse(String(details)))
  // Sorting makes the order in which the records were stored irrelevant. A denial without an
  // authorising user ends in a blank.
  expect(
    denials.map(({ reason, scope, iduserpermission = '' }) => `${reason} ${scope} ${iduserpermission}`).sort(),
  ).toEqual(['limite-autorizador item a', 'sem-permissao document ', 'sem-permissao item '])
})
