import type { KeyPress, KeyRule } from '@/sale/input/keyPress'
import { enqueueScan } from '@/sale/item/enqueueScan'
import { lineFields } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SceneSaleState } from '@/type/SceneSale'

/** An EAN-8. */
const SHORTEST_BARCODE = 8

interface StrayScan {
  /** What the digits have changed in the sale besides the line. */
  takeBack?: (press: KeyPress) => Partial<SceneSaleState>
  /** Codes of this length may be what is asked. */
  answerLengths?: readonly number[]
}

/**
 * A barcode read while the sale asks something is a product and no answer: as a discount it would give the line away, as
 * a name nobody would miss the product. The queue tells the operator that it did not enter.
 */
export function strayScanRule({ takeBack = () => ({}), answerLengths = [] }: StrayScan = {}): KeyRule {
  return {
    key: 'CONFIRM',
    when: ({ scannedCode }) =>
      scannedCode !== null && scannedCode.length >= SHORTEST_BARCODE && !answerLengths.includes(scannedCode.length),
    act: press => dispatch => {
      dispatch(updateSaleReducer({ ...takeBack(press), ...lineFields('') }))
      dispatch(enqueueScan(press.scannedCode ?? '', { entrySource: 'scanner' }))
    },
  }
}
