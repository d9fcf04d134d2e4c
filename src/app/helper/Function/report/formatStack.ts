/** "at name (file:line:column)", where the name and the place may be missing. */
const FRAME = /^\s*at (?:(?:async )?([^()]+?) \()?([^()]*?)(?::(\d+))?(?::(\d+))?\)?$/

/** An error's stack as one line for each frame: "at <function> (<file>:<line>:<column>)". */
export function formatStack(stack: string | undefined): string {
  return (stack ?? '')
    .split('\n')
    .map(line => FRAME.exec(line))
    .filter(frame => frame !== null)
    .map(([, name, file, line, column]) => {
      const place = file && file !== '<anonymous>' ? file : 'desconhecido'
      return `at ${name ?? 'anonimo'} (${place}:${line ?? 0}:${column ?? 0})`
    })
    .join('\n')
}

/** The first place of a stack that names a file and a line. */
export function locateSource(stack: string): { sourcefile: string | null; sourceline: number | null } {
  for (const line of stack.split('\n')) {
    const [, file, row] = /^(?:.*\(|\s*at )?(.+):(\d+):\d+\)?$/.exec(line) ?? []
    if (file && file !== 'desconhecido' && Number(row) > 0) return { sourcefile: file, sourceline: Number(row) }
  }
  return { sourcefile: null, sourceline: null }
}
