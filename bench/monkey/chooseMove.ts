import type { Monkey } from './Monkey'
import { enter, pause, press, supervisorBadge, touch, touchControl } from './moves'
import type { View } from './readView'
import type { Move } from './Subject'

/** What would end the program or change its settings is no part of the game. */
const TABOO = /^fechar o |desligar|atualiza|reiniciar|configura|sair/i
/** So many tries at one place, and the cashier looks for a way out. */
const PATIENCE = 4

export function touchAnything({ dice }: Monkey, view: View): Move {
  const controls = view.controls.filter(({ label }) => !TABOO.test(label))
  return controls.length > 0 ? touchControl(dice.pick(controls), dice.pick([1, 1, 2])) : press('Escape')
}

/** Something that the cashier had better not done. */
export function chooseMischief(monkey: Monkey, view: View): Move {
  const moves = monkey.subjects.flatMap(subject => subject.mischief?.(view) ?? [])
  return monkey.dice.weighted([...moves, [26, touchAnything(monkey, view)]]) ?? press('Escape')
}

/** What brings the sale on; `tries` counts the moves that changed nothing. */
export function chooseProgress(monkey: Monkey, view: View, tries: number): Move {
  const { dice, subjects } = monkey
  if (view.asksPermission) return dice.chance(0.8) ? supervisorBadge() : press('Escape')
  if (view.isBusy) return pause(100)
  if (view.scene !== 'Sale') return towardsSale(monkey, view, tries)
  if (view.dialog) return dice.chance(0.7) ? press('Enter') : touchAnything(monkey, view)
  if (tries > PATIENCE) return dice.chance(0.6) ? press('Escape') : touchAnything(monkey, view)

  const { status } = view
  const shortest = subjects.flatMap(subject => subject.sells?.(view) ?? [])
  if (shortest.length > 0 && monkey.wantsToSell()) return dice.pick(shortest)
  const answers = status ? subjects.flatMap(subject => subject.answers?.[status]?.(view) ?? []) : []
  return dice.weighted(answers) ?? guessAnswer(monkey, view)
}

/** For a status that no subject knows. */
function guessAnswer(monkey: Monkey, view: View): Move {
  const { dice } = monkey
  const status = view.status ?? ''
  if (/CPFCNPJ$/.test(status)) return enter(dice.pick(['', '11144477735', '11222333000181', '11111111111']))
  if (/_(NAME|NOTE|REASON)$/.test(status)) return enter('Ana')
  if (view.asksValue || /_(VALUE|PRICE|QUANTITY|WEIGHT|DISCOUNT|SURCHARGE)$/.test(status)) return enter(dice.digits(3))
  return dice.pick([press('Enter'), press('Enter'), press('ArrowDown', 'Enter'), touchAnything(monkey, view)])
}

/** From any other scene, back to the sale. */
export function towardsSale(monkey: Monkey, view: View, tries: number): Move {
  if (view.scene === 'Login' && !view.isCovered) {
    return { told: 'entra de novo', play: ({ terminal }) => terminal.resume() }
  }
  const onward = view.scene === 'Home' && !view.isCovered ? /venda|vender|abrir caixa/i : /^confirmar abertura/i
  const ways = [
    touch(view, onward),
    touch(view, /^(voltar|cancelar|ok|não)/i),
    press('Enter'),
    touchAnything(monkey, view),
  ]
  return ways[tries % ways.length] ?? press('Escape')
}
