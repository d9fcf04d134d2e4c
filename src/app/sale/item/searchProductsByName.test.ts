// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { openCounter, putProducts } from './counterFixture'
import { countRowsInView } from './countRowsInView'
import { closeProductSearch, runProductSearch } from './runProductSearch'
import { searchProductsByCodePrefix } from './searchProductsByCodePrefix'
import { searchProductsByName } from './searchProductsByName'

/**
 * Passes false through, so that a search that was overtaken can be told from one that found
 * nothing.
 */
const search = async (text: string) => {
  const found = await searchProductsByName(text)
  return found === false ? false : found.map(({ name, code }) => `${name}${code ? ` ${code}` : ''}`)
}

/**
 * 600 names are enough to pass `WORD_SEARCH_FROM`, so the large cases look for the beginnings of
 * words.
 */
const MORE = Array.from({ length: 600 }, (_, index) => ({ idproduct: `m${index}`, name: `ITEM N${index}` }))

// In the large catalogue no word begins with "afé" or "tem", so any part of a name counts, and
// "tem" is cut off at 100 products. "99" is numeric and gets no such fallback: it finds nothing,
// although "ITEM N99" contains it.
test.each([
  { size: 'small', text: 'café', found: ['CAFÉ TORRADO 0077'] },
  { size: 'small', text: 'orr', found: ['CAFÉ TORRADO 0077'] },
  { size: 'small', text: 're', found: ['AREIA 210', 'REFRIGERANTE LATA 101'] },
  { size: 'small', text: 'refri lata', found: ['REFRIGERANTE LATA 101'] },
  { size: 'small', text: '7891000000106', found: ['REFRIGERANTE LATA 101'] },
  { size: 'small', text: '77', found: ['CAFÉ TORRADO 0077'] },
  { size: 'small', text: 'v12', found: ['BOTA V12', 'TÊNIS V12'] },
  { size: 'small', text: 'bala', found: [] },
  { size: 'small', text: 'luva 12', found: [] },
  { size: 'small', text: 'luva 2,5', found: ['LUVA 1/2" 2,5M'] },
  { size: 'small', text: '  ', found: [] },
  { size: 'large', text: 'cafe tor', found: ['CAFÉ TORRADO 0077'] },
  { size: 'large', text: 'luva 1/2 2,5', found: ['LUVA 1/2" 2,5M'] },
  { size: 'large', text: 'afé', found: ['CAFÉ TORRADO 0077'] },
  { size: 'large', text: 'tem', found: MORE.slice(0, 100).map(() => expect.stringMatching(/^ITEM N\d+$/)) },
  { size: 'large', text: '99', found: [] },
])('"$text" in a $size catalogue', async ({ size, text, found }) => {
  await openCounter()
  await putProducts([
    { idproduct: 'cafe', name: 'CAFÉ TORRADO', codes: [['plu', '0077']] },
    { idproduct: 'luva', name: 'LUVA 1/2" 2,5M' },
    { idproduct: 'bota', name: 'BOTA V12' },
    { idproduct: 'tenis', name: 'TÊNIS', codes: [['plu', 'V12']] },
  ])
  if (size === 'large') await putProducts(MORE)
  expect(await search(text)).toEqual(found)
})

// The searches share the names found last, each starting from what the one before left behind. The
// order of the expectations is therefore part of the test.
test('each letter finds what its whole text finds, typed on or taken back', async () => {
  await openCounter()
  await putProducts([
    { idproduct: 'cafe', name: 'CAFÉ TORRADO' },
    { idproduct: 'leite', name: 'LEITE TIPO A' },
    ...MORE,
  ])
  const names = async (text: string) => ((await search(text)) || []).slice(0, 2)
  expect(await names('t')).toEqual(['CAFÉ TORRADO', 'LEITE TIPO A'])
  expect(await names('ti')).toEqual(['LEITE TIPO A'])
  // Each word is looked for on its own, so their order in the name does not matter.
  expect(await names('ti l')).toEqual(['LEITE TIPO A'])
  // No word begins so: now any part of a name counts, also of those that were out already.
  expect(await names('te')).toEqual(['ITEM N0', 'ITEM N1'])
  // The fallback is decided word by word: "tem" may stand anywhere, while "n17" still has to begin
  // a word.
  expect(await names('tem n17')).toEqual(['ITEM N17', 'ITEM N170'])
  // A shorter text does not narrow the last one, so the search has to start from the whole
  // catalogue again.
  expect(await names('t')).toEqual(['CAFÉ TORRADO', 'LEITE TIPO A'])
})

test('only the newest search answers, and none after the box is closed', async () => {
  const { dispatch, sale } = await openCounter()
  // Both start before either has finished. The second replaces the token, and the first then
  // answers false.
  expect(await Promise.all([search('arroz'), search('suco')])).toEqual([false, ['SUCO 108']])

  await Promise.all([dispatch(runProductSearch('arroz')), dispatch(closeProductSearch())])
  expect(sale().searchProductResult).toEqual([])
  dispatch(updateSaleReducer({ saleStatus: 'STATUS_WAITING_CONSULT_PRICE' }))
  // In a price consultation the product found is selected, but the empty `productList` shows that
  // it is not sold.
  await dispatch(runProductSearch('103', true))
  expect(sale()).toMatchObject({ searchProductSelectedIndex: 0, priceConsultUsed: true, productList: [] })
})

test('codes by their beginning: the shortest first, each product once', async () => {
  await openCounter()
  const find = async (prefix: string) => (await searchProductsByCodePrefix(prefix)).map(({ code }) => code)
  // All of these have the same length, so the text of the code decides the order.
  expect(await find('10')).toEqual(['101', '103', '104', '105', '106', '107', '108'])
  expect(await find('78910000003')).toEqual(['7891000000304'])
  // No code begins with these zeros, so the match comes from the code without them.
  expect(await find('000101')).toEqual(['101'])
  // The same prefix has seven matches above: only the callback makes this answer empty.
  expect(await searchProductsByCodePrefix('10', () => true)).toEqual([])
})

test('a screenful comes at once and the rest after it; the chosen row stays', async () => {
  const { dispatch, sale } = await openCounter()
  await putProducts(MORE)
  await dispatch(runProductSearch('item'))
  const first = sale().searchProductResult
  expect(first).toHaveLength(countRowsInView())
  dispatch(updateSaleReducer({ searchProductSelectedIndex: 3 }))

  // Polled, because the dispatch above resolves with the first rows and the others arrive later.
  await expect.poll(() => sale().searchProductResult).toHaveLength(100)
  // The first rows must keep their places, or index 3 would point to another product.
  expect(sale().searchProductResult.slice(0, first.length)).toEqual(first)
  expect(sale().searchProductSelectedIndex).toBe(3)
})
