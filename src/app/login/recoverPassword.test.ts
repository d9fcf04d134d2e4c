// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest'
import { SceneLogin } from '@/core/slices/SceneLogin'
import { db } from '@/helper/Database/database'
import { getPasswordDigest } from '@/helper/Function/findUsers'
import { openTestSale } from '@/sale/engine/openTestSale'
import { sendForgot, updatePassword } from './recoverPassword'

/**
 * What getPasswordDigest must give for a user once 'novo' has been stored as his password.
 */
const DIGEST_OF_NOVO = '42323e3211ed4478b2b8ba87d4185a03'
const user = (iduser: string, fields = {}) => ({
  iduser,
  identificator: iduser,
  name: iduser,
  email: `${iduser}@modelo.test`,
  password: 'old',
  ...fields,
})
/**
 * The users differ in what recovery can find them by: a CPF with punctuation, one of bare digits,
 * a missing one, an empty one, and a CPF without an e-mail. The markup in the first name is there
 * to be escaped in the mail.
 */
const USERS = [
  user('ana', { name: 'Ana <b>', identification: '529.982.247-25' }),
  user('sup', { identification: '11144477735' }),
  user('rui'),
  user('eva', { identification: '' }),
  user('gil', { email: null, identification: '39053344705' }),
]

// Runs after a failed test too, so a frozen clock can't leak into the next one.
afterEach(() => vi.useRealTimers())

async function openRecovery() {
  const { dispatch, getState, portal } = await openTestSale({ records: { user: USERS } })
  const readMails = async () => (await portal.calls('/send-email')).map(call => String(call.fields.body))
  const fill = (fields: Parameters<typeof SceneLogin.updateReducer>[0]) => dispatch(SceneLogin.updateReducer(fields))
  const readError = () => getState().SceneLogin.loginError || getState().SceneLogin.tokenError
  const ask = async (login: string) => {
    fill({ login })
    // Two presses at once: the second finds buttonLoading set and does nothing. If both ran, two
    // mails would go out and the first code would be void.
    await Promise.all([dispatch(sendForgot()), dispatch(sendForgot())])
    return readError()
  }
  const answer = async (login: string, token?: string) => {
    // Without an explicit token, the six digits of the latest mail are typed, as a user would copy
    // them.
    fill({ login, newPassword: 'novo', token: token ?? (await readMails()).at(-1)?.match(/\d{6}/)?.[0] })
    await dispatch(updatePassword())
    return readError()
  }
  return { portal, fill, ask, answer, readMails }
}
const readChanged = () => db.user.filter(user => getPasswordDigest(user) === DIGEST_OF_NOVO).primaryKeys()

const NOT_HIS = 'Token não pertence ao usuário informado'
// A CPF matches by its digits, so it may be asked with punctuation and answered without. The last
// two rows type the right code under another user's login; the owner is checked before the code,
// hence the error about ownership.
test.each([
  { asks: '529.982.247-25', answers: '52998224725', error: '', changed: ['ana'] },
  { asks: 'rui@modelo.test', answers: 'rui@modelo.test', error: '', changed: ['rui'] },
  { asks: 'rui@modelo.test', answers: 'sup@modelo.test', error: NOT_HIS, changed: [] },
  { asks: '52998224725', answers: '11144477735', error: NOT_HIS, changed: [] },
])('a code for $asks, used as $answers, changes $changed', async ({ asks, answers, error, changed }) => {
  const { ask, answer, readMails } = await openRecovery()
  await ask(asks)
  // The list must hold exactly one mail despite the double press, and no raw markup from the
  // user's name.
  expect(await readMails()).toEqual([expect.not.stringContaining('<b>')])
  expect(await answer(answers)).toBe(error)
  expect(await readChanged()).toEqual(changed)
})

test('a code allows five tries and ten minutes; a new one starts afresh', async () => {
  const { ask, answer } = await openRecovery()
  await ask('rui@modelo.test')
  // The attempts run from 0 to 4 when these five are checked. The sixth finds 5 and is refused
  // even with the right code.
  for (let attempt = 1; attempt <= 5; attempt += 1) expect(await answer('rui@modelo.test', 'x')).toBe('Token inválido')
  expect(await answer('rui@modelo.test')).toBe('Número de tentativas (5) excecido')
  await ask('rui@modelo.test')
  // Date alone is faked, so timers that asynchronous work may depend on keep running. 600,000 ms
  // is the whole lifetime, and a code is expired from that very instant.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 })
  expect(await answer('rui@modelo.test')).toBe('Token expirado')
  vi.useRealTimers()
  // Expiry is checked before an attempt is counted and does not discard the code, so it works
  // again under the real clock.
  expect(await answer('rui@modelo.test')).toBe('')
})

test('a mail that can not be sent leaves the earlier code in force', async () => {
  const { portal, ask, answer, readMails } = await openRecovery()
  // The short name is neither e-mail nor CPF, and with no cashier open it is not translated into
  // one.
  expect(await ask('ana')).toBe('Usuário não existe')
  // This user is found by his CPF but has no address, so the step fails before anything is sent.
  expect(await ask('39053344705')).toBe('Erro ao enviar o e-mail, tente novamente.')
  await ask('rui@modelo.test')
  const [mail, ...others] = await readMails()
  expect(others).toEqual([])
  // The new code is stored after its mail has gone out. The refused mail therefore leaves the
  // first code valid, which is the one typed below.
  await portal.script({ path: '/send-email', status: 400 })
  expect(await ask('rui@modelo.test')).toBe('Erro ao enviar o e-mail, tente novamente.')
  expect(await answer('rui@modelo.test', mail.match(/\d{6}/)?.[0])).toBe('')
})

test('the operator on whom an open cashier locks the login can recover too', async () => {
  const { fill, ask, answer } = await openRecovery()
  // With this flag the short name 'rui' is exchanged for his e-mail, both when asking and when
  // answering.
  fill({ cashierIsOpen: true })
  await ask('rui')
  await answer('rui')
  expect(await readChanged()).toEqual(['rui'])
})
