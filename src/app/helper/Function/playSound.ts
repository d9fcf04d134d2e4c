/*
 * Plays one of the bundled sounds by name, at the volume that the local settings hold. The
 * settings are read anew on each call, so a change there counts from the next sound on. Without an
 * active sound setting, or where Audio does not exist, the call does nothing.
 */
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import beep from '../../../assets/sounds/beep.mp3'
import notificationLong from '../../../assets/sounds/notificationLong.mp3'
import notificationPop from '../../../assets/sounds/notificationPop.mp3'
import paymentDenied from '../../../assets/sounds/paymentDenied.wav'
import positiveAction from '../../../assets/sounds/positiveAction.mp3'
import positiveActionShort from '../../../assets/sounds/positiveActionShort.mp3'
import productDelete from '../../../assets/sounds/productDelete.mp3'
import productInserted from '../../../assets/sounds/productInserted.mp3'
import productNotFound from '../../../assets/sounds/productNotFound.mp3'
import productPlusMinus from '../../../assets/sounds/productPlusMinus.mp3'
import { getErrorMessage } from './errors'
import { parseNumber } from './numbers'

export const SOUNDS = {
  beep,
  notificationLong,
  notificationPop,
  paymentDenied,
  positiveAction,
  positiveActionShort,
  productDelete,
  productInserted,
  productNotFound,
  productPlusMinus,
}
export type SoundName = keyof typeof SOUNDS

/** Starts a sound, when the terminal has its sounds on, and does not wait for it. */
export function playSound(name: SoundName = 'beep'): void {
  const { active, volume } = getLocalSettings().sound ?? {}
  if (active !== true || !globalThis.Audio) return
  const audio = new Audio(SOUNDS[name])
  // The setting is a percentage, while an audio element throws for a volume outside 0 to 1: 50
  // becomes 0.5, 150 becomes 1, and a missing volume plays at 0.
  audio.volume = Math.min(Math.max((parseNumber(volume) ?? 0) / 100, 0), 1)
  Promise.resolve(audio.play()).catch(error => console.warn(`O som ${name} não tocou:`, getErrorMessage(error)))
}
