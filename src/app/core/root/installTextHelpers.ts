declare global {
  interface String {
    /** The first letter in upper case, the rest as it is. */
    toFirstLetterUpperCase(): string
  }
}

/** Gives every text `toFirstLetterUpperCase`, and a `replaceAll` that takes a replacing text as it stands. */
export function installTextHelpers() {
  const replaceAll = String.prototype.replaceAll as (this: string, search: unknown, replacement: unknown) => string
  define('replaceAll', function (this: string, search: unknown, replacement: unknown) {
    // "$&" in a product's name is no pattern. Libraries pass expressions and functions: those work as ever.
    const isLiteral = typeof search === 'string' && typeof replacement === 'string'
    return replaceAll.call(this, search, isLiteral ? () => replacement : replacement)
  })
  define('toFirstLetterUpperCase', function (this: string) {
    return this.charAt(0).toLocaleUpperCase('pt-BR') + this.slice(1)
  })
}

function define(name: string, value: (this: string, ...values: never[]) => string) {
  Object.defineProperty(String.prototype, name, { value, writable: true, configurable: true, enumerable: false })
}
