import { unbuilt } from '../unbuilt'

/** Writes a line into the day's log of the category or, with a key, a file of its own. Never fails its caller. */
export function writeLocalLog(_category: string, _key: string | null | undefined, _text: string): void {
  unbuilt('writeLocalLog')
}
