/*
 * Checks two rules on sample texts: what maskCardNumbers hides in a text that may hold card
 * numbers, and which scanned texts isCardData takes for a card.
 */
import { expect, test } from 'vitest'
import { isCardData } from './isCardData'
import { maskCardNumbers } from './maskCardNumbers'

// Sixteen digits split into 6, 6 and 4, hence six stars. The nine-digit NSU and the eight-digit
// date stay, for masking starts at 13 digits.
test.each([
  ['4111111111111111', '411111******1111'],
  ['cartao 4111 1111 1111 1111, credito', 'cartao 4111 11** **** 1111, credito'],
  ['3782-822463-10005', '3782-82****-*0005'],
  ['{"trilha2":"4111111111111111=25121010000012300000","nsu":"12"}', '{"trilha2":"411111******1111=***","nsu":"12"}'],
  ['%B4111111111111111^SILVA/ANA M^2512101000?', '%B411111******1111^***?'],
  ['012-000 = 123456789\n022-000 = 27122026', '012-000 = 123456789\n022-000 = 27122026'],
  ['411111******1111', '411111******1111'],
])('%s is written as %s', (text, written) => expect(maskCardNumbers(text)).toBe(written))

// '4111111111111112' fails because its Luhn sum is 31 and not 30; a 13-digit product code is too
// short to count alone.
test.each([
  [';4111111111111111=25121010000012300000?', true],
  ['411111111111111125121010000012300000', true],
  ['%B4111111111111111¨SILVA/ANA¨2512101000?', true],
  ['4111111111111111', true],
  ['7891000000106', false],
  ['17891000000103', false],
  ['4111111111111112', false],
  ['0107891000000106172512311012345', false],
  ['https://id.gs1.org/01/07891000000106/10/L12?17=251225', false],
])('%s is card data: %s', (text, is) => expect(isCardData(text)).toBe(is))
