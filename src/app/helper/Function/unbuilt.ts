/**
 * Always throws, with the given name in the message, so no caller continues past it.
 */
export function unbuilt(name: string): never {
  throw new Error(`${name}: ainda não construído`)
}
