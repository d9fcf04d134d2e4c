import { setTimeout as sleep } from 'node:timers/promises'
import { openTerminal, type TerminalOptions } from '../../test/terminal'
import { sendEverything } from '../findRecordFaults'
import { calmDown } from './calmDown'
import { chooseMischief, chooseProgress } from './chooseMove'
import { Dice } from './Dice'
import { Monkey } from './Monkey'
import { describeView } from './readView'
import type { Subject } from './Subject'
import { SUBJECTS } from './subjects'

export type Game = { saleModel: string; seed: number; seconds: number }

/** So many moves that change nothing, and somebody calm takes over. */
const STUCK_AFTER = 40

/**
 * Lets a hurried, clumsy cashier loose on the real terminal, then checks the books. The seed fixes the store and the dice;
 * what the dice meet depends on the machine's speed as well.
 */
export async function playMonkey({ saleModel, seed, seconds }: Game) {
  const dice = new Dice(seed)
  const subjects = SUBJECTS.flatMap(create => create(dice, saleModel) ?? [])
  const operator = dice.pick(['ana', 'sup'])
  const terminal = await openTerminal({ saleModel, operator, ...mergeStores(subjects) })
  const monkey = new Monkey(terminal, dice, subjects, operator)
  let documents = 0
  try {
    monkey.listen()
    await playFor(monkey, seconds)
    await terminal.portal.script()
    await comeToRest(monkey)
    documents = (await sendEverything(terminal)).length
    for (const subject of subjects) for (const fault of (await subject.check?.(monkey)) ?? []) monkey.complain(fault)
  } catch (error) {
    monkey.complain(`Não foi possível continuar: ${String(error).slice(0, 600)}`)
  } finally {
    await terminal.close()
  }
  return { faults: [...monkey.faults], trail: monkey.trail, documents }
}

function mergeStores(subjects: readonly Subject[]): TerminalOptions {
  const settings: NonNullable<TerminalOptions['settings']> = {}
  const records: NonNullable<TerminalOptions['records']> = {}
  for (const { store } of subjects) {
    for (const [name, section] of Object.entries(store?.settings ?? {}))
      settings[name] = { ...settings[name], ...section }
    for (const [table, rows] of Object.entries(store?.records ?? {}))
      records[table] = [...(records[table] ?? []), ...rows]
  }
  return { settings, records, card: subjects.some(({ store }) => store?.card) }
}

async function playFor(monkey: Monkey, seconds: number): Promise<void> {
  const { dice } = monkey
  const wildness = dice.pick([0.12, 0.25, 0.4])
  let lastPlace = ''
  let tries = 0
  for (const end = Date.now() + seconds * 1000; Date.now() < end; await sleep(dice.pick([0, 0, 10, 30, 80]))) {
    const view = await monkey.look()
    const place = [view.scene, view.status, view.lines, view.payments, view.asksPermission, view.isBusy].join()
    tries = place === lastPlace ? tries + 1 : 0
    lastPlace = place
    const isWild = view.scene === 'Sale' && dice.chance(wildness)
    if (tries > STUCK_AFTER && !view.isBusy) {
      await comeToRest(monkey)
      tries = 0
      continue
    }
    const move = isWild ? chooseMischief(monkey, view) : chooseProgress(monkey, view, tries)
    await monkey.play(move, view)
    if (move.serves) tries = 0
  }
}

/** Brings the terminal to an empty sale. A calm person must always find the way there: nobody may ever be trapped. */
async function comeToRest(monkey: Monkey): Promise<void> {
  if (await calmDown(monkey)) return
  const picture = await monkey.terminal.screenshot('monkey-stuck.png')
  throw new Error(`Sem saída em ${describeView(await monkey.look())} (${picture})`)
}
