/*
 * Checks that a registry value with no text is read as an empty text and not as the line that
 * follows it.
 */
import { expect, test } from 'vitest'
import { parseRegistryValue } from './deviceDescription'

test('an empty value of the BIOS stays empty', () => {
  const output = [
    '    SystemManufacturer    REG_SZ    Placas do Sul ',
    '    SystemProductName    REG_SZ    ',
    '    SystemSKU    REG_SZ    ',
  ].join('\r\n')
  expect(parseRegistryValue(output, 'SystemManufacturer')).toBe('Placas do Sul')
  expect(parseRegistryValue(output, 'SystemProductName')).toBe('')
})
