/** Tells the console of a failure that ends here. */
export function logFailure(text: string, error: unknown): void {
  console.error(text, error)
}
