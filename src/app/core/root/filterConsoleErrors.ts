const NOISE = ['defaultProps will be removed', 'is deprecated and will be removed']

/** Keeps the notices of libraries about their own future out of the error console. */
export function filterConsoleErrors(target: Pick<Console, 'error'> = console) {
  const write = target.error.bind(target)
  target.error = (...parts: unknown[]) => {
    const [first] = parts
    if (typeof first === 'string' && NOISE.some(text => first.includes(text))) return
    write(...parts)
  }
}
