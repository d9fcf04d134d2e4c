/*
 * Looks at the terminal and plays one move at a time until the sale screen is empty and idle, or a
 * minute has passed. The number of earlier tries on a screen with the same description picks the
 * next way out, so a move that leads nowhere gives way to another.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { touchAnything, towardsSale } from './chooseMove'
import type { Monkey } from './Monkey'
import { press, supervisorBadge } from './moves'
import { describeView, type View } from './readView'
import type { Move } from './Subject'

const PATIENCE_MS = 60_000
const BETWEEN_MOVES_MS = 200

/** Whether a calm person gets from here to an empty sale, with Escape, Enter and what can be touched. */
export async function calmDown(monkey: Monkey): Promise<boolean> {
  const triesAt = new Map<string, number>()
  let wasAtRest = false
  for (const end = Date.now() + PATIENCE_MS; Date.now() < end; await sleep(BETWEEN_MOVES_MS)) {
    const view = await monkey.look()
    // An empty sale counts once it is seen twice: keys that waited may still act.
    if (isAtRest(view) && wasAtRest) return true
    wasAtRest = isAtRest(view)
    // The loop still sleeps after continue. A busy screen is left to finish unless a modal covers
    // it.
    if (wasAtRest || (view.isBusy && !view.isCovered)) continue

    const tries = triesAt.get(describeView(view)) ?? 0
    triesAt.set(describeView(view), tries + 1)
    await monkey.play(chooseWayOut(monkey, view, tries), view)
  }
  return false
}

function isAtRest(view: View): boolean {
  const isEmpty = !view.isOpen && !view.typed && view.operation !== 'OPERATION_SALE_RETURN'
  return view.scene === 'Sale' && view.status === view.firstStatus && isEmpty && !view.isCovered && !view.isBusy
}

function chooseWayOut(monkey: Monkey, view: View, tries: number): Move {
  // Tries 0 and 1 scan the badge, try 2 presses Escape, and try 3 scans again.
  if (view.asksPermission) return tries % 3 < 2 ? supervisorBadge() : press('Escape')
  if (view.scene !== 'Sale') return towardsSale(monkey, view, tries)
  const { status } = view
  const known = status ? monkey.subjects.flatMap(subject => subject.waysOut?.[status]?.(view) ?? []) : []
  // Where no subject knows a way, tries 0 to 3 give Escape, Escape, Enter and a random touch, and
  // try 4 starts over. These four always exist, so the remainder below never divides by zero.
  const ways = [...known, press('Escape'), press('Escape'), press('Enter'), touchAnything(monkey, view)]
  const possible = ways.filter(way => way !== undefined)
  return possible[tries % possible.length]
}
