/*
 * Runs category names through getCategoryIcon and compares only the icon that comes out, so a case
 * holds whichever word of the table led to it: "Pet Shop" has the paw through "petshop", and "pet"
 * alone would give the same.
 */
import { expect, test } from 'vitest'
import { getCategoryIcon } from './getCategoryIcon'

const CASES = [
  { name: 'Açougue', icon: 'cow', why: 'accents do not count' },
  { name: '*Bebidas*', icon: 'glass-water', why: 'stars around a name do not count, the plural does' },
  { name: 'Bebidas quentes', icon: 'mug-hot', why: 'each word has its plural' },
  { name: 'Bebida quente gelada', icon: 'mug-hot', why: 'the longer word in a name comes first' },
  { name: 'FAVORITOS', icon: 'star', why: 'capitals do not count' },
  { name: 'Pastéis', icon: 'bread-slice', why: 'l becomes is' },
  { name: 'Rações', icon: 'bowl-food', why: 'ção becomes ções' },
  { name: 'Pudins', icon: 'ice-cream', why: 'm becomes ns' },
  { name: 'Hot-Dog', icon: 'hotdog', why: 'hyphens do not count' },
  { name: 'Pet Shop', icon: 'paw', why: 'blanks do not count' },
  { name: 'Ferramentas elétricas', icon: 'screwdriver-wrench', why: 'the longest word decides' },
  { name: 'Xyz', icon: 'boxes-packing', why: 'an unknown name has the box' },
]
test.for(CASES)('$name has the $icon: $why', ({ name, icon }) => {
  // The iconName is Font Awesome's own name in small letters with hyphens, "bowl-food" for
  // faBowlFood.
  expect(getCategoryIcon(name).iconName).toBe(icon)
})
