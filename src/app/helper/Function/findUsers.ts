import { db } from '@/helper/Database/database'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'
import type { UserRecord } from '@/type/database'
import { sha256Hex } from './digests'
import { onlyNumbers, removeMask } from './identifiers'
import { isGranted } from './isGranted'
import { revealText } from './protectText'

export const INACTIVE_USER_MESSAGE = 'Usuário inativo nesta loja. Peça para reativar no Portal ou no ERP.'

/** At once, however busy the disk is: whoever types a login by heart is answering the next question already. */
export function listUsers(): Promise<UserRecord[]> {
  return readUntilChanged('users', ['user'], () => db.user.toArray())
}

/** The users whom a typed login may mean: by e-mail, identificator or CPF, and by password when a digest is given. */
export async function findUsersByLogin(login: string, passwordDigest: string | null = null): Promise<UserRecord[]> {
  const loginDigits = onlyNumbers(login)
  const matches = (user: UserRecord) => {
    const identificationDigits = onlyNumbers(user.identification ?? '')
    return (
      user.email === login ||
      user.identificator === login ||
      (identificationDigits !== '' && identificationDigits === loginDigits)
    )
  }
  const users = login ? (await listUsers()).filter(matches) : []
  return passwordDigest === null ? users : users.filter(user => getPasswordDigest(user) === passwordDigest)
}

/** The digest of his password as the Portal sent it; null without one. */
export function getPasswordDigest(user: UserRecord | undefined): string | null {
  return user?.password ? revealText(user.password) : null
}

export async function findUserByBadgeCode(code: string): Promise<UserRecord | null> {
  if (!code || code.includes(':')) return null
  const badgecode = sha256Hex(code)
  return (await listUsers()).find(user => user.badgecode && revealText(user.badgecode) === badgecode) ?? null
}

/** The badge may have been read into either field; beside a login it must belong to that same user. */
export async function findUserByBadge(login: string, password: string): Promise<UserRecord | null> {
  if (!password) return findUserByBadgeCode(login)
  const badgeUser = await findUserByBadgeCode(password)
  if (!badgeUser || !login || login === password) return badgeUser
  return (await findUsersByLogin(login)).some(user => user.iduser === badgeUser.iduser) ? badgeUser : null
}

const isActive = ({ active }: UserRecord) => Number(active ?? 1) !== 0

/** An absent `active` counts as active; a user may keep the access to terminals after leaving the store. */
export function isUserInactive(user: UserRecord): boolean {
  return !isActive(user) && !isGranted(user.can_login_terminal)
}

export async function isLoginInactiveInStore(login: string): Promise<boolean> {
  const users = await findUsersByLogin(login)
  return users.length > 0 && users.every(isUserInactive)
}

/** Administrators and support staff may enter as another operator. */
export function isTechnicalUser(user: UserRecord): boolean {
  return user.usertype === 'administrator' || isGranted(user.support_staff)
}

/** The seller with this code; a person of the shop goes before an administrator who shares it. */
export async function findSellerByCode(code: string, identificatorOnly = false): Promise<UserRecord | null> {
  const matches = (user: UserRecord) =>
    isActive(user) &&
    (user.identificator === code ||
      (!identificatorOnly && (user.email === code || removeMask(user.identification ?? '') === code)))
  const sellers = code ? (await listUsers()).filter(matches) : []
  return sellers.find(user => user.usertype !== 'administrator') ?? sellers[0] ?? null
}

export async function getSellerDisplayName(name: string | null | undefined, iduser: string): Promise<string> {
  return name || (await db.user.get(iduser))?.name || 'Vendedor excluído'
}
