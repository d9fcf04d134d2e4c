import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { md5Hex } from '@/helper/Function/digests'
import { findUsersByLogin, isTechnicalUser, isUserInactive } from '@/helper/Function/findUsers'
import { getLoggedUser } from '@/helper/Function/loggedUser'

/** True for the logged operator's password, and for "login:password" of a technician. Whoever enters is recorded. */
export async function admitStaff(text: string): Promise<boolean> {
  if (md5Hex(text) === getLoggedUser()?.password) {
    await registerSuspiciousAction('selfcheckout-admin-menu', { iduserpermission: null })
    return true
  }
  const [login = '', password] = text.split(':')
  if (password === undefined) return false
  const users = await findUsersByLogin(login, md5Hex(password))
  const technician = users.find(user => isTechnicalUser(user) && !isUserInactive(user))
  if (!technician) return false
  const details = { iduserpermission: technician.iduser, origin: 'selfcheckout-admin-menu' }
  await registerSuspiciousAction('technical-login', details)
  return true
}
