import { COMMAND_RUNNER } from '../channels'

type SendToPage = <Result>(method: string, data?: Record<string, unknown>) => Promise<Result>

type Evaluation = {
  result?: { value?: unknown }
  exceptionDetails?: { text: string; exception?: { description?: string } }
}

/**
 * Evaluates a command of the support in the page, whose content policy lets it evaluate no text by itself: as an
 * expression when it is one, else as statements that may return a value. Answers the value, or the failure, as text.
 */
export async function evaluateCommand(sendToPage: SendToPage, command: string): Promise<string> {
  // The line break ends a comment at the command's end.
  const asExpression = `async () => (${command}\n)`
  // Compiled, not tried: an expression that throws a SyntaxError while it runs must not run a second time.
  const compiled = await sendToPage<Evaluation>('Runtime.compileScript', {
    expression: asExpression,
    sourceURL: '',
    persistScript: false,
  })
  const work = compiled.exceptionDetails ? `async () => {${command}\n}` : asExpression
  const { result, exceptionDetails } = await sendToPage<Evaluation>('Runtime.evaluate', {
    expression: `${COMMAND_RUNNER}(${work})`,
    awaitPromise: true,
    returnByValue: true,
  })
  if (!exceptionDetails) return String(result?.value ?? '')
  // The description begins with the error's class and goes on with the stack.
  const [message] = (exceptionDetails.exception?.description ?? exceptionDetails.text).split('\n    at ')
  return message.replace(/^\w*Error: /, '')
}
