import { unbuilt } from './unbuilt'

export function jsonToXml(_data: object, _compact = false): string {
  return unbuilt('jsonToXml')
}
