import { type ChildProcess, fork } from 'node:child_process'
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

export type ChildScript = 'hardwareEnum' | 'systemPrinter' | 'keyboardScreen' | 'siTef'

/**
 * Starts a script of this folder in a process of its own. Native code runs there and never here: a driver that crashes
 * or hangs takes the child with it and not the checkout.
 */
export function startChild(script: ChildScript, values: string[] = []): ChildProcess {
  const built = fileURLToPath(new URL(`./${script}.js`, import.meta.url))
  const isBuilt = existsSync(built)
  return fork(isBuilt ? built : built.replace(/js$/, 'ts'), values, {
    execArgv: isBuilt ? [] : ['--import', 'tsx'],
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
  })
}

/** One question to a child of its own: its answer, or the reason why there is none. The child ends either way. */
export function askChild(child: ChildProcess, question: unknown, limitMs: number): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const settle = (finish: () => void) => {
      clearTimeout(timer)
      child.kill('SIGKILL')
      finish()
    }
    const timer = setTimeout(() => settle(() => reject(new Error('O processo não respondeu a tempo.'))), limitMs)
    child.once('message', answer => settle(() => resolve(answer)))
    child.once('error', error => settle(() => reject(error)))
    // One turn later: an answer that came in just before the exit wins.
    child.once('exit', (code, signal) =>
      setImmediate(() => settle(() => reject(new Error(`O processo terminou sem responder (${signal ?? code}).`)))),
    )
    if (question !== undefined) child.send(question as object, error => error && settle(() => reject(error)))
  })
}

/** The child's side: hands the answer over and only then ends, or the parent might see an exit without an answer. */
export function answerParent(answer: { ok: boolean; data?: unknown; error?: string; code?: string }): void {
  if (!process.send) process.exit(0)
  process.send(answer, undefined, undefined, () => process.exit(0))
}
