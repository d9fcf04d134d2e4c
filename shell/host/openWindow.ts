/*
 * Turns a started browser into the checkout's one window and joins its page to the shell.
 * `openWindow` registers its event handlers, then switches on the parts of the protocol that raise
 * those events, and returns without loading the application, which waits for `load`. Requests to
 * ORIGIN are paused and answered from `source`. Calls from the page arrive through a binding, are
 * matched to a load by their script context and go to `receive`, whose result returns to that same
 * context.
 */
import { evaluateCommand } from './evaluateCommand'
import { openBrowser, type ProcessEnd } from './openBrowser'
import { ANSWER, BINDING } from './pageBridge'
import { type PageLoad, startPageLoad } from './pageLoad'
import { placeWindow, type WindowPlacement } from './placeWindow'
import { answerDocument, ORIGIN, type PageSource } from './servePage'
import { watchServices } from './watchServices'
import { writeMessagePage } from './writeMessagePage'

export type WindowOptions = {
  browser: string
  profileFolder: string
  crashFolder: string
  title: string
  /** Further switches of the browser: headless, without video acceleration. */
  switches: string[]
  source: PageSource
  fontAddresses: readonly string[]
  /** Written anew for each load of the page. */
  writeStartScript: () => string
  /**
   * What it returns or resolves to becomes the answer to a request. Of what it throws, the page
   * gets only the message and the code.
   */
  receive: (name: string, data: unknown, page: PageLoad) => unknown
  /** The process that draws the page died; the window stays, white. */
  onPageDied: (end: ProcessEnd & { url: string }) => void
  /** A process behind the window died; the checkout goes on. */
  onServiceDied: (end: ProcessEnd & { serviceName: string }) => void
  log: (line: string, ...details: unknown[]) => void
}

export type HostWindow = WindowPlacement & {
  /** The browser is gone: closed by somebody, or by itself. */
  ended: Promise<ProcessEnd & { closed: boolean }>
  isOpen: () => boolean
  /** The first of the four numbers of the browser's version. */
  browserVersion: number
  /**
   * Reaches the newest load only; while there is none, the event is dropped, not kept for the next
   * page.
   */
  emit: PageLoad['emit']
  /** Loads the application from its beginning. */
  load: () => Promise<void>
  /** In the application's own context, as the developer tools would; answers the value or the failure as text. */
  evaluate: (command: string) => Promise<string>
  showMessage: (title: string, text: string) => Promise<void>
  focus: () => Promise<void>
  openDevTools: () => Promise<void>
  close: () => Promise<void>
}

type TargetInfo = { targetId: string; type: string; url: string }
type ScriptContext = { id: number; uniqueId: string; origin: string; auxData: { isDefault: boolean; frameId: string } }

const ANSWER_LIMIT_MS = 30_000
const MAIN_PERMISSIONS = ['persistent-storage', 'clipboard-read', 'loopback-network', 'local-network']

/** Opens the browser as one window without bars that shows our page, and answers that page alone. */
export async function openWindow(options: WindowOptions): Promise<HostWindow> {
  const {
    child: browser,
    devTools,
    ended: browserEnded,
    target,
    sendToPage,
  } = await openBrowser(options, error => options.log('Falha ao tratar um evento da janela:', error))
  // Keyed by the id of the script context. A load that is no longer in here gets no more requests,
  // and its failed messages are not logged.
  const loads = new Map<number, ReturnType<typeof startPageLoad>>()
  let newest: PageLoad | undefined
  let closing = false
  let shownUrl = ''
  let isShowingMessage = false
  /** The developer tools that the shell opened last; any others are closed. */
  let ownTools: Promise<string | undefined> | undefined

  // A process ended by a signal keeps a null exit code, so the signal has to be looked at too.
  const isOpen = () => browser.exitCode === null && browser.signalCode === null
  const endBrowser = () => {
    closing = true
    // It may be gone before it answers.
    devTools.send('Browser.close').catch(error => isOpen() && options.log('A janela não se fechou:', error))
  }
  const endLoads = () => {
    newest = undefined
    for (const load of loads.values()) load.end()
    loads.clear()
  }

  // Loads end before anybody who waits for `ended` goes on. An exit after `endBrowser` counts as
  // closed whatever its code, even after a kill; without it only code 0 does.
  const ended = browserEnded.then(end => {
    endLoads()
    return { ...end, closed: closing || end.exitCode === 0 }
  })

  devTools.on<{ context: ScriptContext }>('Runtime.executionContextCreated', ({ context }) => {
    // Only the top frame's default context on ORIGIN gets a load, so calls from embedded frames or
    // isolated contexts are refused further down. The last comparison relies on a page's target id
    // being the id of its main frame as well.
    const isOurPage = context.origin === ORIGIN && context.auxData.isDefault && context.auxData.frameId === target
    if (!isOurPage) return
    // Messages are bound to this context by its unique id, so an answer that comes late fails
    // instead of landing in a page loaded since.
    const load = startPageLoad(message =>
      sendToPage('Runtime.callFunctionOn', {
        functionDeclaration: `function (message) { ${ANSWER}(message) }`,
        uniqueContextId: context.uniqueId,
        arguments: [{ value: message }],
      }).catch(error => {
        if (loads.has(context.id)) options.log('A tela não recebeu uma mensagem:', error)
      }),
    )
    loads.set(context.id, load)
    newest = load.page
  })
  devTools.on('Runtime.executionContextsCleared', endLoads)

  devTools.on<{ payload: string; executionContextId: number }>(
    'Runtime.bindingCalled',
    async ({ payload, executionContextId }) => {
      // While a message is shown, any call through the binding ends the browser, whatever it
      // carries; that is why the flag is looked at before the payload is parsed.
      if (isShowingMessage) return endBrowser()
      const { id, name, data } = JSON.parse(payload) as { id?: number; name: string; data: unknown }
      const load = loads.get(executionContextId)
      if (!load) {
        options.log(`Pedido "${name}" recusado: não veio da tela do PDV`)
        return
      }
      // `load` was looked up before the wait, so the answer goes to the load that asked even if a
      // newer one has begun. A call without an id expects no answer: its result is dropped and its
      // failure goes to the log.
      try {
        const result = await options.receive(name, data, load.page)
        if (id !== undefined) load.post({ id, data: result })
      } catch (error) {
        const { message, code } = error as NodeJS.ErrnoException
        if (id === undefined) options.log(`Falha no aviso "${name}":`, error)
        else load.post({ id, error: { message: message ?? String(error), code } })
      }
    },
  )

  devTools.on<{ requestId: string; request: { url: string }; resourceType: string }>(
    'Fetch.requestPaused',
    async ({ requestId, request, resourceType }) => {
      const isDocument = resourceType === 'Document'
      // Any document address under ORIGIN gets the same page, with a start script written for this
      // load. Other requests are looked up in `source` by their address.
      const answer = isDocument
        ? await answerDocument(options.source, options.writeStartScript(), options.fontAddresses)
        : { ...(await options.source(new URL(request.url))), headers: {} }
      if (isDocument) shownUrl = request.url
      // The type and `no-store` come after the answer's own headers, so they replace entries
      // spelled the same.
      await devTools.send('Fetch.fulfillRequest', {
        requestId,
        responseCode: answer.status,
        body: answer.body.toString('base64'),
        responseHeaders: Object.entries({
          ...answer.headers,
          'Content-Type': answer.type,
          'Cache-Control': 'no-store',
        }).map(([name, value]) => ({ name, value })),
      })
    },
  )

  devTools.on<{ exceptionDetails: { text: string; exception?: { description?: string } } }>(
    'Runtime.exceptionThrown',
    ({ exceptionDetails }) => options.log('[PAGE]', withoutMessage(exceptionDetails.exception?.description ?? '')),
  )
  devTools.on<{ targetId: string; status: string; errorCode: number }>('Target.targetCrashed', crash => {
    const end = { reason: crash.status, exitCode: crash.errorCode }
    // The crash of another target leaves the loads alone; that of our page ends them, since their
    // contexts died with it.
    if (crash.targetId !== target) return options.onServiceDied({ ...end, serviceName: 'renderer' })
    endLoads()
    return options.onPageDied({ ...end, url: shownUrl })
  })
  /** A second start of the browser, a page that something opened, tools opened by a key: the checkout has one window. */
  const closeIfForeign = async ({ targetId, type, url }: TargetInfo) => {
    const isWindow = type === 'page' || (type === 'other' && url.startsWith('devtools:'))
    // The tools' window can be announced before the command that opened it has answered. Waiting
    // for `ownTools` keeps it from being closed as foreign.
    if (!isWindow || targetId === target || targetId === (await ownTools)) return
    await devTools.send('Target.closeTarget', { targetId })
  }
  devTools.on<{ targetInfo: TargetInfo }>('Target.targetInfoChanged', async ({ targetInfo }) => {
    if (targetInfo.targetId === target) shownUrl = targetInfo.url
    // The tools' window may get its address only after it was created.
    else if (targetInfo.url.startsWith('devtools:')) await closeIfForeign(targetInfo)
  })
  devTools.on<{ targetInfo: TargetInfo }>('Target.targetCreated', ({ targetInfo }) => closeIfForeign(targetInfo))
  // Closing the window does not have to end the process, so the browser is told to close, which
  // also makes `ended` report it as closed.
  devTools.on<{ targetId: string }>('Target.targetDestroyed', ({ targetId }) => {
    if (targetId === target) endBrowser()
  })

  // Discovery and the runtime also report targets and contexts that exist already, so a handler
  // registered after this would miss them. A refused permission is logged and passed over; any
  // other failure here rejects `openWindow`.
  await Promise.all([
    devTools.send('Target.setDiscoverTargets', { discover: true }),
    devTools.send('Fetch.enable', { patterns: [{ urlPattern: `${ORIGIN}/*` }] }),
    ...MAIN_PERMISSIONS.map(name =>
      devTools
        .send('Browser.setPermission', { permission: { name }, setting: 'granted', origin: ORIGIN })
        .catch(error => options.log('Permissão não concedida:', error)),
    ),
    sendToPage('Page.enable'),
    sendToPage('Inspector.enable'),
    sendToPage('Runtime.enable'),
    sendToPage('Runtime.addBinding', { name: BINDING }),
  ])
  const { product } = await devTools.send<{ product: string }>('Browser.getVersion')
  const { windowId } = await devTools.send<{ windowId: number }>('Browser.getWindowForTarget', { targetId: target })
  const placement = placeWindow(devTools, sendToPage, windowId)

  const close = async () => {
    endBrowser()
    // `endBrowser` only asks. A browser still running after 30 seconds is killed, and `close`
    // resolves once the process has ended.
    const unwilling = setTimeout(() => browser.kill('SIGKILL'), ANSWER_LIMIT_MS)
    await ended.finally(() => clearTimeout(unwilling))
  }

  // Not waited for: the window is handed out at once, and a failure to watch costs a line in the
  // log, or nothing when the browser is already gone.
  watchServices(devTools, isOpen, serviceName =>
    options.onServiceDied({ reason: 'replaced', exitCode: null, serviceName }),
  ).catch(error => {
    if (isOpen()) options.log('Os processos da janela não são acompanhados:', error)
  })

  return {
    ended,
    isOpen,
    browserVersion: Number(/\/(\d+)/.exec(product)?.[1]),
    emit: (event, data) => newest?.emit(event, data),
    load: async () => {
      // Must be cleared before the navigation, or the new page's first call would close the
      // browser.
      isShowingMessage = false
      await sendToPage('Page.navigate', { url: `${ORIGIN}/` })
    },
    evaluate: command => evaluateCommand(sendToPage, command),
    showMessage: async (title, text) => {
      isShowingMessage = true
      await sendToPage('Page.navigate', { url: writeMessagePage(title, text) })
    },
    ...placement,
    focus: async () => {
      await placement.restore()
      await sendToPage('Page.bringToFront')
    },
    openDevTools: async () => {
      const opening = devTools.send<{ targetId: string }>('Target.openDevTools', { targetId: target })
      // Set before the wait, so that `closeIfForeign` can already wait for it. A failure becomes
      // undefined there, while the caller still gets it from `opening`.
      ownTools = opening.then(
        ({ targetId }) => targetId,
        () => undefined,
      )
      await opening
    },
    close,
  }
}

/** The kind and the places of an error. Its message may hold a secret, which only the page can hide in its report. */
function withoutMessage(description: string): string {
  // `TypeError: x is not a function` with a line `    at pay (app.js:10:5)` leaves `TypeError` and
  // that line. Further lines of a message go too unless they look like a place, and a thrown value
  // that is no error gives `Uncaught`.
  const kind = /^\w*Error\b/.exec(description)?.[0] ?? 'Uncaught'
  return [kind, ...description.split('\n').filter(line => /^ {4}at .*:\d+:\d+\)?$/.test(line))].join('\n')
}
