import type { AppliedIFoodEvent, IFoodOrderRecord } from '@/type/database'

/** The course of an order that the store has accepted. */
export const MAIN_STATUSES = [
  'CONFIRMED',
  'PREPARATION_STARTED',
  'SEPARATION_STARTED',
  'READY_TO_PICKUP',
  'DISPATCHED',
  'CONCLUDED',
]

/** Events of one subject overrule each other; those of different subjects stand side by side. */
function getSubject(fullCode: string): string {
  if (fullCode === 'CANCELLED' || MAIN_STATUSES.includes(fullCode)) return 'status'
  if (fullCode.startsWith('CONSUMER_CANCELLATION_')) return 'cancellation'
  if (fullCode === 'REQUEST_DRIVER_SUCCESS' || fullCode === 'REQUEST_DRIVER_FAILED') return 'driver'
  return fullCode
}

/**
 * Whether an event tells something new about its order. iFood sends events again, also those that were acknowledged, and
 * a late one must not overrule the order's last word.
 */
export function isNews({ status, appliedevents = [] }: IFoodOrderRecord, event: AppliedIFoodEvent): boolean {
  if (status === 'CANCELLED' && event.fullCode !== 'CANCELLED') return false
  const subject = getSubject(event.fullCode)
  return !appliedevents.some(
    ({ id, fullCode, createdAt }) =>
      id === event.id || (getSubject(fullCode) === subject && Date.parse(createdAt) > Date.parse(event.createdAt)),
  )
}

export function withEvent(
  { appliedevents = [] }: IFoodOrderRecord,
  { id, fullCode, createdAt }: AppliedIFoodEvent,
): Pick<IFoodOrderRecord, 'appliedevents'> {
  return { appliedevents: [...appliedevents, { id, fullCode, createdAt }] }
}
