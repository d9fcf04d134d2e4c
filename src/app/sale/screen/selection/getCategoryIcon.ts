import type { IconDefinition } from '@fortawesome/fontawesome-svg-core'
import { faBoxesPacking } from '@fortawesome/free-solid-svg-icons/faBoxesPacking'
import { sanitizeText, trimText } from '@/helper/Function/text'
import { CATEGORY_ICONS } from './categoryIcons'

/** A shop has few categories, and each product without a photo shows the icon of its own. */
const known = new Map<string, IconDefinition>()

/** The picture for a category's name: that of the longest word that is in it, in the singular or the plural. */
export function getCategoryIcon(categoryName: string): IconDefinition {
  const icon = known.get(categoryName) ?? findIcon(categoryName)
  known.set(categoryName, icon)
  return icon
}

function findIcon(categoryName: string): IconDefinition {
  const name = trimText(sanitizeText(categoryName).toLowerCase(), '*')
  const joined = name.replace(/[\s-]/g, '')
  // The sort is stable: of equally long words the upper one comes first.
  const words = Object.keys(CATEGORY_ICONS).sort((a, b) => b.length - a.length)
  const word =
    words.find(word => word === name) ??
    words.find(word => getPlural(word) === name) ??
    words.find(word => word === joined) ??
    words.find(word => name.includes(word))
  return CATEGORY_ICONS[word ?? ''] ?? faBoxesPacking
}

const PLURALS: readonly [ending: RegExp, plural: string][] = [
  [/l$/, 'is'],
  [/cao$/, 'coes'],
  [/m$/, 'ns'],
  [/$/, 's'],
]

function getPlural(words: string): string {
  const toPlural = (word: string) => {
    const [ending, plural] = PLURALS.find(([ending]) => ending.test(word)) ?? [/$/, 's']
    return word.replace(ending, plural)
  }
  return words.split(' ').map(toPlural).join(' ')
}
