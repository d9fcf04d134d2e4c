import { getErrorMessage } from './errors'
import { parseNumber } from './numbers'
import { getLocalSettings } from './settings/getLocalSettings'

export type SoundName =
  | 'beep'
  | 'notificationLong'
  | 'notificationPop'
  | 'paymentDenied'
  | 'positiveAction'
  | 'positiveActionShort'
  | 'productDelete'
  | 'productInserted'
  | 'productNotFound'
  | 'productPlusMinus'

/** The address of each sound's file. */
const SOUNDS = import.meta.glob<string>('/assets/sounds/*', { eager: true, query: '?url', import: 'default' })

/** Starts a sound, when the terminal has its sounds on, and does not wait for it. */
export function playSound(name: SoundName = 'beep'): void {
  const { active, volume } = getLocalSettings().sound ?? {}
  const address = Object.entries(SOUNDS).find(([file]) => file.includes(`/${name}.`))?.[1]
  if (active !== true || !address || !globalThis.Audio) return
  const audio = new Audio(address)
  audio.volume = Math.min(Math.max((parseNumber(volume) ?? 0) / 100, 0), 1)
  audio.play().catch(error => console.warn(`O som ${name} não tocou:`, getErrorMessage(error)))
}
