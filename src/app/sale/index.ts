/** A sale, from the first code to its payment. */

export * from './engine'
export * from './input'
export * from './item'
