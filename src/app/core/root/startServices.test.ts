// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { findRedirection } from '@/core/scene/Scene'
import { storage } from '@/core/storage'
import { DEFAULT_SETTINGS } from '@/type/HelperSettings'
import { filterConsoleErrors } from './filterConsoleErrors'
import { hideOrphanBackdrops } from './hideOrphanBackdrops'
import { installTextHelpers } from './installTextHelpers'

// Rows that log an operator in leave him in storage, which would let a later row past the login
// check.
beforeEach(() => storage.removeItem('loggedUser'))

const READY = { loaded: true, initialized: true }
/**
 * Fields left out of system count as false. Home with only loaded true passes the first check and
 * stops at initialized, hence /InitialSetting; Login with the same system is let through before
 * that check.
 */
const GUARD: { route: string; system: Partial<typeof READY>; logged?: boolean; to: string | null }[] = [
  { route: 'Splash', system: {}, to: null },
  { route: 'Home', system: {}, to: '/Splash' },
  { route: 'Login', system: {}, to: '/Splash' },
  { route: 'Login', system: { loaded: true }, to: null },
  { route: 'Home', system: { loaded: true }, to: '/InitialSetting' },
  { route: 'Sale', system: READY, to: '/Login' },
  { route: 'Sale', system: READY, logged: true, to: null },
]
for (const { route, system, logged = false, to } of GUARD) {
  test(`${route} with ${JSON.stringify(system)} ${logged ? 'and an operator ' : ''}leads to ${to ?? 'itself'}`, () => {
    if (logged) storage.setItem('loggedUser', '{"iduser":"1","name":"Ana"}')
    // The row's fields are spread last, so they win over both the defaults and the two false
    // values.
    expect(findRedirection(route, { ...DEFAULT_SETTINGS.system, loaded: false, initialized: false, ...system })).toBe(
      to,
    )
  })
}

test('a replacing text is taken as it stands, patterns and functions work as ever', () => {
  installTextHelpers()
  // The built-in replaceAll reads "$&" as the matched text and would give back "a.b.c" unchanged.
  expect('a.b.c'.replaceAll('.', '$&')).toBe('a$&b$&c')
  expect('a1b2'.replaceAll(/\d/g, '[$&]')).toBe('a[1]b[2]')
  expect('aa'.replaceAll('a', () => 'b')).toBe('bb')
  expect('garçom ÁLVARO'.toFirstLetterUpperCase()).toBe('Garçom ÁLVARO')
  expect('água'.toFirstLetterUpperCase()).toBe('Água')
  const names: string[] = []
  // A for-in loop also visits enumerable properties of the prototype. Only the index "0" may
  // appear, which proves that the helpers were defined as not enumerable.
  for (const name in Object('x')) names.push(name)
  expect(names).toEqual(['0'])
})

test('a backdrop without a dialog is hidden, one with a dialog stays', () => {
  // The dialog need not contain the backdrop: one dialog anywhere in the document keeps all
  // backdrops as they are.
  document.body.innerHTML = '<div class="modal-backdrop"></div><div role="dialog"></div>'
  const backdrop = document.querySelector<HTMLElement>('.modal-backdrop')
  hideOrphanBackdrops()
  expect(backdrop?.style.display).toBe('')
  document.querySelector('[role=dialog]')?.remove()
  hideOrphanBackdrops()
  expect(backdrop?.style.display).toBe('none')
})

test('only the notices of libraries about their future are dropped', () => {
  const written: unknown[] = []
  const target = { error: (...parts: unknown[]) => void written.push(parts) }
  filterConsoleErrors(target)
  target.error('Support for defaultProps will be removed from …')
  // Only a first argument that is a string is searched, so an Error with the same words is still
  // written. With "Falha" that makes the two expected entries.
  target.error(new Error('is deprecated and will be removed'), 1)
  target.error('Falha')
  expect(written).toHaveLength(2)
})
