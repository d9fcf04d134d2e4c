import { findUserByBadgeCode } from '@/helper/Function/findUsers'
import { isCardData } from '@/tef/isCardData'

/** Whether what was read as a product is a card, a badge, or a login with its password: it may leave in no report. */
export async function isSecretText(text: string): Promise<boolean> {
  return isCardData(text) || text.includes(':') || (await findUserByBadgeCode(text)) !== null
}

/** The codes as a report may show them. */
export function hideSecrets(codes: readonly string[]): Promise<string[]> {
  return Promise.all(codes.map(async code => ((await isSecretText(code)) ? '(oculto)' : code)))
}
