/*
 * Checks on the real store that a keyed veil ignores callers without its key, and that releasing
 * it opens it to everyone again.
 */
import { expect, test } from 'vitest'
import { createAppStore } from '@/core/store'
import { setLoading } from './setLoading'

test('whoever holds the veil with a key alone changes it', () => {
  const store = createAppStore()
  const veil = () => store.getState().HelperLoading
  store.dispatch(setLoading(true, 'Enviando vendas...', true, 'cashier-close'))
  store.dispatch(setLoading(true, 'Outra coisa'))
  store.dispatch(setLoading(false))
  store.dispatch(setLoading(false, null, true, 'other'))
  expect(veil()).toMatchObject({ show: true, text: 'Enviando vendas...' })

  store.dispatch(setLoading(false, null, true, 'cashier-close'))
  expect(veil().show).toBe(false)
  // The empty text falls back to the default one, and without a key the last call may hide the
  // veil.
  store.dispatch(setLoading(true, ''))
  expect(veil()).toEqual({ show: true, text: 'Por favor, aguarde...', icon: true })
  store.dispatch(setLoading(false))
})
