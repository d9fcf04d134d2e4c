import { sumBy } from '@/helper/Function/lists'
import type { SaleProduct } from '@/type/SaleProduct'
import * as is from '@/type/sale'
import {
  diffSecurityCart,
  hasUntrackedCartChange,
  mayHaveDroppedBaseline,
  SAME_QUANTITY,
  type SecurityLine,
  snapshotSecurityCart,
} from './securityCart'
import {
  type ConfirmedItem,
  getAlarmMargin,
  getRemovalLimit,
  getSmallestConfirmedChunk,
  getTolerance,
  isMixedWeightConfirmed,
  isWeightRemoved,
} from './weightLimits'

/** So many readings in a row stop the sale. */
const ALARM_READINGS = 3

export interface PendingItem {
  internal_uuid: string
  name: string
  quantity: number
  securityweight: number
  expectedWeight: number
}

export type WeightAlarm = typeof is.STATUS_SECURITY_BALANCE_MISMATCH | typeof is.STATUS_SECURITY_BALANCE_REMOVED

const weigh = (items: readonly PendingItem[]) => sumBy(items, item => item.expectedWeight)

/** Compares what the scale under the bags reads with what the cart should weigh, for one sale. Weights are grams. */
export class SecurityBalanceTracker {
  /** What should be on the scale now. */
  confirmedWeight = 0
  /** In the cart, and not yet seen on the scale. */
  pendingItems: readonly PendingItem[] = []
  suspectItems: readonly PendingItem[] = []
  /** Why the sale stands still. */
  alarm: WeightAlarm | null = null
  finalCheckFailed = false

  private readonly confirmedItems = new Map<string, ConfirmedItem>()
  private productList: readonly SaleProduct[] = []
  private snapshot: SecurityLine[] = []
  private streaks = { mismatch: 0, excess: 0, removal: 0 }
  /** What left the cart never weighs exactly what it should. */
  private allowanceGrams = 0
  /** Changes of lines with an unknown weight that the scale has not shown yet. */
  private unseenChanges = 0
  /** Such a line became less: the next reading is the new reference. */
  private baselineMayHaveDropped = false
  private lastReadingGrams = 0
  /** The last reading is older than what was bagged since. */
  private isScaleSilent = false

  /** What the whole cart should weigh. */
  get target(): number {
    return this.confirmedWeight + weigh(this.pendingItems)
  }

  /** The status in which the sale must wait instead of taking the next product. */
  get hold(): is.SaleStatus | null {
    return this.alarm ?? (this.pendingItems.length > 0 ? is.STATUS_SECURITY_BALANCE_GRACE : null)
  }

  followCart(productList: readonly SaleProduct[], tolerancePercent: number): void {
    if (productList === this.productList) return
    const snapshot = snapshotSecurityCart(productList)
    const diff = diffSecurityCart(this.snapshot, snapshot)
    this.productList = productList
    this.snapshot = snapshot
    if (hasUntrackedCartChange(diff)) {
      this.unseenChanges += 1
      this.baselineMayHaveDropped ||= mayHaveDroppedBaseline(diff)
      this.streaks.excess = 0
    }
    for (const line of diff.removed) this.reduce(line, 0, tolerancePercent)
    for (const line of diff.changed.filter(line => line.securityweightcheck)) {
      if (line.delta > 0) this.changePending(line, line.delta)
      else this.reduce(line, line.quantity, tolerancePercent)
    }
    for (const line of diff.added) if (line.securityweightcheck) this.changePending(line, line.quantity)
  }

  /** Takes a reading of the weighing loop. Only while the guest is shopping is a lighter bag an alarm. */
  hearReading(grams: number, isShopping: boolean, tolerancePercent: number): void {
    this.lastReadingGrams = grams
    this.isScaleSilent = false
    this.finalCheckFailed = false
    const isRemoved = this.isRemoved(grams, tolerancePercent)
    if (this.alarm === is.STATUS_SECURITY_BALANCE_REMOVED) {
      if (!isRemoved) this.alarm = null
      return
    }
    if (isRemoved && isShopping && !this.baselineMayHaveDropped) {
      if (!this.isThirdInARow('removal')) return
      this.streaks = { mismatch: 0, excess: 0, removal: 0 }
      this.alarm = is.STATUS_SECURITY_BALANCE_REMOVED
      return
    }
    this.streaks.removal = 0

    const hasPending = this.pendingItems.length > 0
    // Goods of unknown weight count once they lie in the bags, however long the guest takes.
    const isMore = grams - this.target > getTolerance(weigh(this.pendingItems), tolerancePercent)
    const isNewReference = this.baselineMayHaveDropped || (this.unseenChanges > 0 && isMore)
    if (hasPending ? this.isExpected(grams, tolerancePercent) : isNewReference) {
      if (isNewReference) this.unseenChanges -= 1
      this.accept(this.pendingItems)
    } else if (hasPending) {
      if (this.isThirdInARow('mismatch')) this.raiseMismatch(this.pendingItems)
    } else if (grams > this.confirmedWeight + getAlarmMargin(this.confirmedWeight, tolerancePercent)) {
      if (this.isThirdInARow('excess')) this.raiseMismatch([])
    } else {
      this.streaks.excess = 0
    }
  }

  /** The scale has stopped answering while goods wait to be weighed: only an attendant can let them pass. */
  hearSilence(): void {
    this.isScaleSilent = true
    this.raiseMismatch(this.pendingItems)
  }

  /** The last weighing before the payment; null for a scale that did not answer. True when the bags pass. */
  checkFinalWeight(grams: number | null, tolerancePercent: number): boolean {
    this.lastReadingGrams = grams ?? this.lastReadingGrams
    this.isScaleSilent = grams === null
    if (grams !== null && this.isExpected(grams, tolerancePercent)) return true
    this.finalCheckFailed = true
    this.raiseMismatch(grams === null ? [] : this.pendingItems)
    return false
  }

  /** An attendant vouches for what lies on the scale. Answers what the audit keeps of it. */
  release() {
    const isRemoval = this.alarm === is.STATUS_SECURITY_BALANCE_REMOVED
    const vouched = isRemoval ? this.pendingItems : this.suspectItems
    const record = {
      ...(isRemoval && { removed: true }),
      expectedWeight: this.confirmedWeight + weigh(vouched),
      actualWeight: this.lastReadingGrams,
      finalCheck: !isRemoval && this.finalCheckFailed,
      suspectItems: isRemoval
        ? []
        : vouched.map(({ name, quantity, expectedWeight }) => ({ name, quantity, expectedWeight })),
    }
    // What was let pass without lying there takes no weight away when it leaves the cart.
    const isBagged = this.isScaleSilent || this.lastReadingGrams - this.confirmedWeight >= weigh(vouched) / 2
    this.accept(isBagged ? vouched : [])
    if (this.isScaleSilent) this.confirmedWeight = record.expectedWeight
    this.suspectItems = []
    this.alarm = null
    this.finalCheckFailed = false
    return record
  }

  private isExpected(actualGrams: number, tolerancePercent: number): boolean {
    const { confirmedWeight, baselineMayHaveDropped, pendingItems, target } = this
    const hasUnseen = this.unseenChanges > 0
    if (!hasUnseen || pendingItems.length === 0) {
      const tolerance = getTolerance(target, tolerancePercent)
      return actualGrams >= target - tolerance && (hasUnseen || actualGrams <= target + tolerance)
    }
    const pendingWeight = weigh(pendingItems)
    return isMixedWeightConfirmed({
      actualGrams,
      confirmedWeight,
      pendingWeight,
      tolerancePercent,
      baselineMayHaveDropped,
    })
  }

  private isRemoved(actualGrams: number, tolerancePercent: number): boolean {
    const { confirmedWeight, allowanceGrams } = this
    const smallestChunkGrams = getSmallestConfirmedChunk(this.confirmedItems.values())
    const limit = getRemovalLimit({ confirmedWeight, tolerancePercent, smallestChunkGrams, allowanceGrams })
    return isWeightRemoved({ actualGrams, confirmedWeight, limit })
  }

  private isThirdInARow(streak: keyof typeof this.streaks): boolean {
    this.streaks[streak] = (this.streaks[streak] + 1) % ALARM_READINGS
    return this.streaks[streak] === 0
  }

  private raiseMismatch(suspectItems: readonly PendingItem[]): void {
    this.suspectItems = suspectItems
    this.alarm = is.STATUS_SECURITY_BALANCE_MISMATCH
  }

  /** The last reading becomes the reference, with these items in the bags. */
  private accept(items: readonly PendingItem[]): void {
    for (const { internal_uuid, quantity, securityweight } of items) {
      const confirmed = this.confirmedItems.get(internal_uuid) ?? { quantity: 0, securityweight }
      this.confirmedItems.set(internal_uuid, { ...confirmed, quantity: confirmed.quantity + quantity })
    }
    this.pendingItems = []
    this.confirmedWeight = this.lastReadingGrams
    this.allowanceGrams = 0
    this.baselineMayHaveDropped = false
    this.streaks = { mismatch: 0, excess: 0, removal: 0 }
  }

  private getPendingQuantity({ internal_uuid }: SecurityLine): number {
    return this.pendingItems.find(item => item.internal_uuid === internal_uuid)?.quantity ?? 0
  }

  private changePending(line: SecurityLine, delta: number): void {
    const { internal_uuid, product_name: name, securityweight } = line
    const quantity = this.getPendingQuantity(line) + delta
    const item = { internal_uuid, name, quantity, securityweight, expectedWeight: securityweight * quantity }
    const others = this.pendingItems.filter(other => other.internal_uuid !== internal_uuid)
    this.pendingItems = quantity > SAME_QUANTITY ? [...others, item] : others
    this.streaks.mismatch = 0
  }

  /** What leaves the cart, but for so many, is first what was never bagged, then what was. */
  private reduce(line: SecurityLine, left: number, tolerancePercent: number): void {
    const confirmed = this.confirmedItems.get(line.internal_uuid)
    const bagged = confirmed?.quantity ?? 0
    this.changePending(line, Math.min(Math.max(left - bagged, 0) - this.getPendingQuantity(line), 0))
    if (!confirmed || bagged - left <= SAME_QUANTITY) return
    const grams = (bagged - left) * confirmed.securityweight
    this.confirmedWeight = Math.max(0, this.confirmedWeight - grams)
    this.allowanceGrams += getTolerance(grams, tolerancePercent)
    confirmed.quantity = left
    if (left <= SAME_QUANTITY) this.confirmedItems.delete(line.internal_uuid)
  }
}
