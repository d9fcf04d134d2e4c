/** Six random digits: the token that recovers a password, so it must not be guessable. */
export function generateNumericCode(): string {
  const range = 2 ** 32
  const fairRange = range - (range % 1_000_000)
  for (;;) {
    const [value = range] = crypto.getRandomValues(new Uint32Array(1))
    // Above the last whole million the low codes would come up more often.
    if (value < fairRange) return String(value % 1_000_000).padStart(6, '0')
  }
}
