import { db } from '@/helper/Database/database'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { findUserByBadgeCode, findUsersByLogin } from './findUsers'
import { isValidGtin } from './identifiers'

const TOLERATED = 5
const REMEMBERED_MS = 10 * 60_000
const FIRST_PAUSE_MS = 5_000
const LONGEST_PAUSE_MS = 60_000

/** Where a password is asked for; the audit record names it. */
export type PasswordPrompt = 'login' | 'permission' | 'selfcheckout-admin-menu' | 'seller'

export interface PasswordJudge {
  /** What the prompt says while it takes no password, also not the right one; null when it takes one. */
  getPause(): string | null
  /** Notes a wrong password; `login` is the name that was typed with it. */
  noteWrong(login: string): Promise<void>
  /**
   * Whether the text in the login field is a badge, which needs no password. A text that is neither a badge nor a login
   * counts as a guess at a badge, unless it is the code of a product that somebody scanned there by mistake. During a
   * pause a guess passes for a badge, so that the prompt refuses both in the same words.
   */
  recognizeBadge(text: string): Promise<boolean>
}

/**
 * Whoever guesses at a prompt is slowed down: from the fifth wrong password within minutes on, each costs a longer
 * pause, for everybody there. A right one changes nothing, or a guesser would type his own in between.
 */
export function createPasswordJudge(prompt: PasswordPrompt): PasswordJudge {
  let wrongTimes: number[] = []
  let wrongBadge = ''
  const judge: PasswordJudge = {
    getPause: () => {
      const excess = wrongTimes.length - TOLERATED
      if (excess < 0) return null
      const pause = Math.min(FIRST_PAUSE_MS * 2 ** excess, LONGEST_PAUSE_MS)
      const seconds = Math.ceil(((wrongTimes.at(-1) ?? 0) + pause - performance.now()) / 1000)
      return seconds > 0 ? `Muitas senhas erradas. Tente de novo em ${seconds} s.` : null
    },
    noteWrong: async login => {
      // The password that follows a mistyped login is part of the same try.
      const isNoted = login !== '' && login === wrongBadge
      wrongBadge = ''
      if (isNoted) return
      // The clock of the page: nobody at the counter can set it.
      const now = performance.now()
      wrongTimes = [...wrongTimes.filter(time => now - time < REMEMBERED_MS), now]
      if (wrongTimes.length !== TOLERATED) return
      // The typed text may itself be a secret: only who was meant is recorded.
      const [user] = await findUsersByLogin(login)
      await registerSuspiciousAction('wrong-passwords', { prompt, iduserattempted: user?.iduser ?? null })
    },
    recognizeBadge: async text => {
      const isNoGuess = (await isProductEntry(text)) || (await findUsersByLogin(text)).length > 0
      if (judge.getPause()) return !isNoGuess
      if (await findUserByBadgeCode(text)) return true
      // A scanner's Enter has the same text looked up twice.
      if (isNoGuess || text === wrongBadge) return false
      await judge.noteWrong(text)
      wrongBadge = text
      return false
    },
  }
  return judge
}

/** A product's code, typed or scanned, perhaps with its quantity: "3*103". */
async function isProductEntry(text: string): Promise<boolean> {
  const code = text.replace(/^[\d.,]+\*/, '')
  return isValidGtin(code) || (await db.productcode.where('code').equals(code).count()) > 0
}
