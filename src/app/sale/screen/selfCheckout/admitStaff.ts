/*
 * Checks a typed password in two steps, the logged operator's first and a technician's after it.
 * Only digests are compared, and the record is awaited before the answer is given.
 */
import { db } from '@/helper/Database/database'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { md5Hex } from '@/helper/Function/digests'
import { findUsersByLogin, getPasswordDigest, isTechnicalUser, isUserInactive } from '@/helper/Function/findUsers'
import { getLoggedUser } from '@/helper/Function/loggedUser'

/**
 * Admits the logged operator by his password, and a technician by "login:password"; whoever enters is recorded. Answers
 * null, or why he stays outside.
 */
export async function admitStaff(text: string): Promise<string | null> {
  const operator = await db.user.get(getLoggedUser()?.iduser ?? '')
  if (md5Hex(text) === getPasswordDigest(operator)) {
    await registerSuspiciousAction('selfcheckout-admin-menu', { iduserpermission: null })
    return null
  }
  // "ana:1234" gives the login "ana" and the password "1234". Text without a colon leaves the
  // password undefined, so no user is looked up and the refusal follows.
  const [login = '', password] = text.split(':')
  const users = password === undefined ? [] : await findUsersByLogin(login, md5Hex(password))
  // A matching login isn't enough: the user must be technical and not inactive.
  const technician = users.find(user => isTechnicalUser(user) && !isUserInactive(user))
  if (!technician) return 'Senha incorreta'
  const details = { iduserpermission: technician.iduser, origin: 'selfcheckout-admin-menu' }
  await registerSuspiciousAction('technical-login', details)
  return null
}
