/*
 * Checks how permission flags are read in the forms they may arrive in, and when a user counts as
 * inactive. Each flag is tried on a user passed in directly and on the logged user read back from
 * storage.
 */
import { expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { isUserInactive } from '@/helper/Function/findUsers'
import type { UserRecord } from '@/type/database'
import { hasPermission, isPermissionWithheld } from './hasPermission'

/** The Portal sends a flag in one of these forms; `withheld` is for permissions that it may not know. */
const FLAGS = [
  { flag: 1, granted: true, withheld: false },
  { flag: true, granted: true, withheld: false },
  { flag: '1', granted: true, withheld: false },
  { flag: 0, granted: false, withheld: true },
  { flag: false, granted: false, withheld: true },
  { flag: '0', granted: false, withheld: true },
  { flag: 'false', granted: false, withheld: true },
  { flag: null, granted: false, withheld: false },
  { flag: undefined, granted: false, withheld: false },
]
for (const { flag, granted, withheld } of FLAGS) {
  const name = typeof flag === 'string' ? `the text "${flag}"` : String(flag)
  test(`${name} ${granted ? 'grants' : 'grants nothing'}`, () => {
    const user = { iduser: 'ana', name: 'Ana', can_cancel_item: flag, can_consult_price: flag } as UserRecord
    // JSON leaves out an undefined flag and keeps a null one. Neither counts as withheld: only a
    // flag that was sent and does not grant does.
    storage.setItem('loggedUser', JSON.stringify(user))
    expect([hasPermission(user, 'can_cancel_item'), isPermissionWithheld('can_consult_price')]).toEqual([
      granted,
      withheld,
    ])
  })
}

test('who left the store is out, also when the Portal sends its numbers as text', () => {
  const user = { iduser: 'ana', name: 'Ana', active: '0', can_login_terminal: '0' } as unknown as UserRecord
  expect(isUserInactive(user)).toBe(true)
  // Either right is enough to stay active: login at the terminal outweighs the "0" in `active`.
  expect(isUserInactive({ ...user, can_login_terminal: 1 })).toBe(false)
})
