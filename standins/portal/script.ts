/** How the Portal treats coming requests to a path; without `times` the next one only. */
export type ScriptRule = {
  /** The path without the base address; a "*" at the end stands for any rest. */
  path: string
  /** So many matching requests pass first. */
  skip?: number
  /** So many are treated; Infinity for all until the script is emptied. */
  times?: number | null
  /** Nothing is done and the connection breaks. */
  drop?: boolean
  /** The request is carried out, but its answer never arrives. */
  lose?: boolean
  /** The request is carried out, its answer comes later. */
  delayMs?: number
  /** The same, until this has ended; only for a test in the Portal's own process. */
  until?: Promise<unknown>
  /** Refuses with this HTTP status; nothing is done. */
  status?: number
  /** The text of the refusal; without it the refusal has an empty body. */
  message?: string
  /** Answers exactly this and does nothing; `time` is added when missing. */
  body?: Record<string, unknown>
  /** Answers this text, which need not be JSON, with `status` or else 200; nothing is done. */
  text?: string
  /** The headers and half of the answer are sent, then nothing more; the connection stays open. */
  stall?: boolean
}

export type Script = {
  add: (rule: ScriptRule) => void
  clear: () => void
  /** The rule for this request, counted as used. */
  next: (path: string) => ScriptRule | null
}

export function createScript(): Script {
  let rules: { rule: ScriptRule; skip: number; times: number }[] = []
  return {
    add(rule) {
      // JSON turns Infinity into null.
      const times = rule.times === null ? Number.POSITIVE_INFINITY : (rule.times ?? 1)
      rules.push({ rule: { ...rule, path: normalizePath(rule.path) }, skip: rule.skip ?? 0, times })
    },
    clear() {
      rules = []
    },
    next(path) {
      for (const entry of rules) {
        if (!matchesPath(entry.rule.path, path)) continue
        if (entry.skip > 0) {
          entry.skip -= 1
          return null
        }
        entry.times -= 1
        if (entry.times <= 0) rules = rules.filter(other => other !== entry)
        return entry.rule
      }
      return null
    },
  }
}

/** The terminal names some paths without their leading "/". */
export function normalizePath(path: string): string {
  return `/${path.replace(/^\/+|\/+$/g, '')}`
}

export function matchesPath(pattern: string, path: string): boolean {
  return pattern.endsWith('*') ? path.startsWith(pattern.slice(0, -1)) : pattern === path
}
