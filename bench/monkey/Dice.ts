import { randomFrom } from '../randomFrom'

/** A choice, and how often it is taken beside the others. */
export type Weighted<Choice> = [weight: number, choice: Choice | undefined]

/** The same seed throws the same. */
export class Dice {
  readonly #random: () => number

  constructor(seed: number) {
    // Neighbouring seeds would begin alike.
    this.#random = randomFrom(Math.imul(seed, 2654435761))
  }

  chance(share: number): boolean {
    return this.#random() < share
  }

  between(low: number, high: number): number {
    return low + Math.floor(this.#random() * (high - low + 1))
  }

  pick<Choice>(choices: readonly Choice[]): Choice {
    return choices[this.between(0, choices.length - 1)]
  }

  several<Choice>(most: number, choices: readonly Choice[]): Choice[] {
    return Array.from({ length: this.between(1, most) }, () => this.pick(choices))
  }

  digits(most: number): string {
    return this.several(most, [...'0123456789']).join('')
  }

  /** Settings of which each is switched on with this chance. */
  switches(share: number, ...names: string[]): Record<string, true> {
    return Object.fromEntries(names.filter(() => this.chance(share)).map(name => [name, true]))
  }

  weighted<Choice>(choices: readonly Weighted<Choice>[]): Choice | undefined {
    const possible = choices.filter(([weight, choice]) => weight > 0 && choice !== undefined)
    let rest = this.#random() * possible.reduce((sum, [weight]) => sum + weight, 0)
    for (const [weight, choice] of possible) {
      rest -= weight
      if (rest < 0) return choice
    }
    return undefined
  }
}
