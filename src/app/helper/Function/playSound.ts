import { unbuilt } from './unbuilt'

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

export function playSound(_name: SoundName = 'beep'): void {
  unbuilt('playSound')
}
