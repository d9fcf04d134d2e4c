// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { SceneLogin } from '@/core/slices/SceneLogin'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { md5Hex, sha256Hex } from '@/helper/Function/digests'
import { findUsersByLogin } from '@/helper/Function/findUsers'
import { openTestSale } from '@/sale/engine/openTestSale'
import { initializeLogin } from './initializeLogin'
import { createKeepConnectedVerifier, matchesKeepConnectedVerifier } from './keepConnectedVerifier'
import { singIn } from './singIn'

/**
 * Passwords are held as MD5 digests and the badge as a SHA-256 digest. Two users have
 * support_staff, but one of them is inactive; 'caio' is an active colleague without it, and 'beto'
 * an inactive one.
 */
const USERS = [
  {
    iduser: 'ana',
    name: 'Ana',
    identificator: 'ana',
    identification: '529.982.247-25',
    password: md5Hex('1234'),
    can_login_terminal: 1,
  },
  {
    iduser: 'sup',
    name: 'Sup',
    identificator: 'sup',
    password: md5Hex('9999'),
    badgecode: sha256Hex('CRACHA-07'),
    support_staff: 1,
    can_login_terminal: 1,
  },
  {
    iduser: 'rui',
    name: 'Rui',
    identificator: 'rui',
    password: md5Hex('8888'),
    support_staff: 1,
    active: 0,
    can_login_terminal: 0,
  },
  { iduser: 'caio', name: 'Caio', identificator: 'caio', password: md5Hex('5555'), can_login_terminal: 1 },
  { iduser: 'beto', name: 'Beto', identificator: 'beto', password: md5Hex('7777'), active: 0, can_login_terminal: 0 },
]

async function enter(login: string, password: string) {
  const { dispatch, getState } = await openTestSale({ records: { user: USERS } as never })
  // Makes a refused login read as null below, rather than as an operator who was already logged
  // in.
  storage.removeItem('loggedUser')
  // Staying connected is requested each time, so a login that must not be kept has to switch it
  // off itself.
  dispatch(SceneLogin.updateReducer({ login, password, keepConnected: true }))
  await dispatch(singIn())
  // A missing entry is parsed as null, so the optional access and the fallback give null instead
  // of throwing.
  return {
    operator: JSON.parse(storage.getItem('loggedUser') ?? 'null')?.iduser ?? null,
    error: getState().SceneLogin.passwordError || getState().SceneLogin.loginError,
  }
}

const WRONG = 'Usuário ou senha incorretos'
const INACTIVE = 'Usuário inativo nesta loja. Peça para reativar no Portal ou no ERP.'
/**
 * A colon in the first field splits login and password. In the second it names who vouches:
 * 'sup:9999' lets 'ana' in, since 'sup' is active support staff, while 'caio' lacks that flag and
 * 'rui' is inactive. A badge works alone in the first field, but not as a password for someone
 * else. An inactive user gets the same words whether his password is right or wrong.
 */
const CASES = [
  { name: 'a CPF without its punctuation', login: '52998224725', password: '1234', operator: 'ana', error: '' },
  { name: 'both in the first field', login: 'ana:1234', password: '', operator: 'ana', error: '' },
  { name: 'a technician who enters as another', login: 'ana', password: 'sup:9999', operator: 'ana', error: '' },
  { name: 'a colleague who tries the same', login: 'ana', password: 'caio:5555', operator: null, error: WRONG },
  { name: 'a dismissed technician', login: 'ana', password: 'rui:8888', operator: null, error: WRONG },
  { name: 'a badge in the first field', login: 'CRACHA-07', password: '', operator: 'sup', error: '' },
  { name: "somebody else's badge", login: 'ana', password: 'CRACHA-07', operator: null, error: WRONG },
  { name: 'a dismissed user with his password', login: 'beto', password: '7777', operator: null, error: INACTIVE },
  { name: 'a dismissed user with a wrong one', login: 'beto', password: '1', operator: null, error: INACTIVE },
  { name: 'no password', login: 'ana', password: '', operator: null, error: 'Campo obrigatório!' },
]
for (const { name, login, password, operator, error } of CASES) {
  test(`${name}: ${operator ? `${operator} enters` : 'refused in words'}`, async () => {
    expect(await enter(login, password)).toEqual({ operator, error })
  })
}

test('no secret stays behind: neither a typed password nor a badge is remembered', async () => {
  await enter('ana:1234', '')
  // What is kept is the short name, not the text 'ana:1234' that was typed.
  expect(storage.getItem('lastUser')).toBe('ana')
  expect(storage.getItem('keepConnected')).toBe('1')
  await enter('CRACHA-07', '')
  expect(storage.getItem('lastUser')).toBe('sup')
  // The form asked to stay connected, yet a badge login stores '0', so the next start won't enter
  // by itself.
  expect(storage.getItem('keepConnected')).toBe('0')
})

test('the digests of passwords are stored for this terminal alone; one from an earlier version still lets in', async () => {
  const readAna = () => db.user.get('ana')
  const digest = md5Hex('1234')
  expect((await enter('ana', '1234')).operator).toBe('ana')
  // Looks through the user's record and every stored value for the bare MD5 digest, which must
  // appear in none of them.
  expect(JSON.stringify([await readAna(), storage.keys().map(storage.getItem)])).not.toContain(digest)

  // Writes through the browser's own database and so bypasses db.user. That puts the bare digest
  // into the record, as an earlier version would have left it.
  const users = db.backendDB().transaction('user', 'readwrite').objectStore('user')
  // The raw request gives no promise, so its success event is awaited before the record is read.
  await new Promise(resolve => {
    users.put(USERS[0]).onsuccess = resolve
  })
  expect((await readAna())?.password).toBe(digest)
  // The lookup has to accept the bare digest too, or operators with such records could no longer
  // enter.
  expect(await findUsersByLogin('ana', digest)).toHaveLength(1)
})

test('a technical login is written down with who allowed it', async () => {
  // 'ana' becomes the operator, but the record must name 'sup', whose password opened the door.
  await enter('ana', 'sup:9999')
  const [record] = await db.suspiciousaction.toArray()
  expect(record.actiontype).toBe('technical-login')
  expect(JSON.parse(String(record.details)).iduserpermission).toBe('sup')
})

test('the proof of a stored login fits this password only', () => {
  // A fixed salt of the bytes 0 to 15 makes the result repeatable. It appears in hexadecimal
  // before the colon; after it stands the SHA-256 of that text joined with the password digest.
  const salt = Uint8Array.from({ length: 16 }, (_, index) => index)
  const verifier = createKeepConnectedVerifier(md5Hex('1234'), salt)
  expect(verifier).toBe(
    '000102030405060708090a0b0c0d0e0f:105af565dd624f3c6c1f6c59e29eef61c56fa9a9847e2dd5f3bdff8f55557b7d',
  )
  expect(matchesKeepConnectedVerifier(verifier, md5Hex('1234'))).toBe(true)
  expect(matchesKeepConnectedVerifier(verifier, md5Hex('1235'))).toBe(false)
})

// Every row has an open cashier, and they differ in whether it may lock the login. 'gone' is not
// among the users although others are, and 'beto' may not log in at the terminal, so both count as
// dismissed.
test.for([
  { name: 'an open cashier locks the login on its operator', activePortal: true, iduser: 'ana', isLocked: true },
  { name: 'but only while the Portal grants its control', activePortal: false, iduser: 'ana', isLocked: false },
  { name: 'and not on one whom the store has deleted', activePortal: true, iduser: 'gone', isLocked: false },
  { name: 'nor on one whom it has dismissed', activePortal: true, iduser: 'beto', isLocked: false },
])('$name', async ({ activePortal, iduser, isLocked }) => {
  const { dispatch, getState } = await openTestSale({
    settings: { cashier: { active: true, activePortal } },
    records: {
      user: USERS,
      cashiercontrol: [{ idcashiercontrol: 'c', iduser, status: 'open', opened: new Date() }],
    } as never,
  })
  // Keeps initializeLogin on the manual path; an automatic login would go on to singIn without a
  // password typed.
  storage.setItem('keepConnected', '0')
  storage.setItem('lastUser', iduser)
  await dispatch(initializeLogin())
  expect(getState().SceneLogin.cashierIsOpen).toBe(isLocked)
})
