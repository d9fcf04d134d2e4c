import type { AppState } from '@/core/store'

/** These run in the terminal's page: nothing from outside may be used in them. */

/** The centre of the control that shows this text and that nothing covers, or null. */
export function findControl(text: string): { x: number; y: number } | null {
  const normalize = (value: string | null | undefined) => (value ?? '').replace(/\s+/g, ' ').trim().toLowerCase()
  const wanted = normalize(text)
  const getLabels = (element: Element) =>
    [
      (element as HTMLElement).innerText,
      element.getAttribute('aria-label'),
      element.getAttribute('placeholder'),
      element.getAttribute('title'),
      (element as HTMLInputElement).labels?.[0]?.innerText,
    ].map(normalize)
  const isExact = (element: Element) => getLabels(element).includes(wanted)
  const isPart = (element: Element) => getLabels(element).some(label => label.includes(wanted))
  const getReachablePoint = (element: Element) => {
    const button = element.closest('button, [role=button]')
    const isResting = button !== null && getComputedStyle(button).pointerEvents === 'none'
    if (isResting || element.closest(':disabled')) return null
    // At the edge of a row it may lie under a button that stays there.
    for (const inline of ['nearest', 'center'] as const) {
      element.scrollIntoView({ block: 'nearest', inline })
      const { left, top, width, height } = element.getBoundingClientRect()
      const point = { x: left + width / 2, y: top + height / 2 }
      const hit = width > 0 && height > 0 ? document.elementFromPoint(point.x, point.y) : null
      if (hit && (element.contains(hit) || hit.contains(element))) return point
    }
    return null
  }
  // A control first, then whatever shows the text; of elements within each other the innermost.
  const controls = [
    ...document.querySelectorAll('button, a, input, select, textarea, label, [role], [tabindex], li, tr'),
  ]
  const everything = [...document.body.querySelectorAll('*')]
  // A single character is a key, which may still be on its way: the 1 of "R$ 1,00" is none.
  const isKey = wanted.length === 1
  const keys = [...document.querySelectorAll('[data-skbtn]')]
  for (const isMatch of isKey ? [isExact] : [isExact, isPart]) {
    for (const elements of [controls, isKey ? keys : everything]) {
      const matches = elements.filter(element => isMatch(element) && element.getClientRects().length > 0)
      const innermost = matches.filter(element => !matches.some(other => other !== element && element.contains(other)))
      // A control that is disabled, resting or covered will be ready later: no other one is meant.
      if (innermost.length > 0) return innermost.map(getReachablePoint).find(point => point !== null) ?? null
    }
  }
  return null
}

/**
 * What the terminal waits for: the sale's status, or the title of what asks over it. Nothing while it works; a notice only
 * wants to be read.
 */
export function readQuestion(): string {
  const { getState } = window as unknown as { getState: () => AppState }
  const { HelperAskPermission, HelperDialog, HelperValueGetter, HelperLoading, SceneSale } = getState()
  const [dialog] = HelperDialog.dialogs
  if (HelperAskPermission.visible) return 'PERMISSION'
  if (dialog && !dialog.belongsToSale) return dialog.buttons.length > 1 ? (dialog.title ?? '') : 'NOTICE'
  const status = (SceneSale.saleStatus ?? '').replace('STATUS_', '')
  const isOverWindow = ['WAITING_PRODUCT', 'MANAGING_CUSTOMER_ORDER', 'MANAGING_TEF'].includes(status)
  if (HelperValueGetter.visible && isOverWindow) return HelperValueGetter.title ?? ''
  if (status === 'MANAGING_CUSTOMER_ORDER' && SceneSale.customerOrderView !== 'list') return SceneSale.customerOrderView
  const isAskingOutside = ['MANAGING_TEF', 'VERIFYING_COVENANT_CPFCNPJ'].includes(status)
  const isWorking = SceneSale.loading || HelperLoading.show || isAskingOutside
  return isWorking ? '' : status
}

/** How many units were sold; a waiter's go to the open comanda. */
export function countSold(): number {
  const { getState } = window as unknown as { getState: () => AppState }
  const { HelperSettings, SceneSale } = getState()
  if (HelperSettings.general.saleModel === 'SALEMODEL_PRESALECOLLECTOR') {
    return Number(SceneSale.selectedPreSale?.totalquantity ?? 0)
  }
  return SceneSale.productList.reduce((sum, { quantity }) => sum + quantity, 0)
}

/** Some of the buttons that the dialog in front dims, where it does not lie over them. */
export function findPointsBeside(): { x: number; y: number }[] {
  const getLayer = (element: Element) => Number(getComputedStyle(element).zIndex)
  const front = [...document.querySelectorAll('.modal')]
    .toSorted((one, other) => getLayer(one) - getLayer(other))
    .at(-1)
  const box = front?.querySelector('.modal-content')?.getBoundingClientRect()
  if (!front || !box) return []
  const points = [...document.querySelectorAll('button:enabled, [role=button]')]
    .filter(button => !front.contains(button) && !button.closest('.SaleActionBar.inReach, .hg-theme-default'))
    .map(button => button.getBoundingClientRect())
    .filter(({ width, height }) => width > 0 && height > 0)
    .map(({ left, top, width, height }) => ({ x: left + width / 2, y: top + height / 2 }))
    .filter(({ x, y }) => x < box.left - 2 || x > box.right + 2 || y < box.top - 2 || y > box.bottom + 2)
    .filter(({ x, y }) => x > 0 && y > 0 && x < innerWidth && y < innerHeight)
    // The keyboard comes back once the dialog has the focus again: a finger there types.
    .filter(({ x, y }) => !document.elementFromPoint(x, y)?.closest('.OnScreenKeyboard'))
  return [points[0], points[Math.floor(points.length / 2)], points.at(-1)].filter(point => point !== undefined)
}

/** Waits until the next picture is drawn, for half a second at most: a window that nobody sees draws none. */
export function waitForFrame(): Promise<void> {
  return new Promise(resolve => {
    requestAnimationFrame(() => resolve())
    setTimeout(resolve, 500)
  })
}

/** What the operator reads: the visible text, and what stands in the fields. */
export function readScreen(): string {
  const fields = [...document.querySelectorAll<HTMLInputElement>('input, textarea')]
    .filter(
      field =>
        field.offsetParent !== null && field.value !== '' && !['password', 'checkbox', 'radio'].includes(field.type),
    )
    .map(field => field.value)
  return [document.body.innerText, ...fields].join('\n')
}

/** A slice as plain data: elements and circles cannot be copied out of the page. */
export function readSlice(name: string): unknown {
  const { getState } = window as unknown as { getState: () => Record<string, unknown> }
  const copy = (value: unknown, parents: readonly unknown[]): unknown => {
    if (value === null || typeof value !== 'object') return typeof value === 'function' ? undefined : value
    if (value instanceof Node || parents.includes(value)) return undefined
    if (value instanceof Date) return value.toISOString()
    const copyChild = (child: unknown) => copy(child, [...parents, value])
    if (Array.isArray(value)) return value.map(copyChild)
    return Object.fromEntries(Object.entries(value).map(([key, child]) => [key, copyChild(child)]))
  }
  return copy(getState()[name], [])
}

/** All records of a table, read beside the application; dates come as text. */
export function readTable(table: string): Promise<unknown[]> {
  return new Promise((resolve, reject) => {
    const opening = indexedDB.open('quenvar')
    opening.onerror = () => reject(opening.error)
    opening.onsuccess = () => {
      const database = opening.result
      try {
        const reading = database.transaction(table).objectStore(table).getAll()
        reading.onerror = () => reject(reading.error)
        reading.onsuccess = () => resolve(JSON.parse(JSON.stringify(reading.result)))
      } catch (error) {
        reject(error)
      } finally {
        database.close() // once the reading has ended
      }
    }
  })
}

/** The buttons and totals in front that something covers, or that lie outside the window; lists may scroll. */
export function findCovered(): string[] {
  const front = [...document.querySelectorAll('.modal')].at(-1) ?? document.querySelector('.Scene') ?? document.body
  const isInList = (element: Element) => {
    for (let frame = element.parentElement; frame && frame !== front; frame = frame.parentElement) {
      const isLonger = frame.scrollHeight > frame.clientHeight + 1 || frame.scrollWidth > frame.clientWidth + 1
      if (isLonger && /auto|scroll/.test(getComputedStyle(frame).overflow)) return true
    }
    return false
  }
  const isCovered = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect()
    const hit = document.elementFromPoint(left + width / 2, top + height / 2)
    return !hit || !(element.contains(hit) || hit.contains(element))
  }
  return [...front.querySelectorAll<HTMLElement>('button:enabled, output')]
    .filter(element => element.getClientRects().length > 0 && !isInList(element) && isCovered(element))
    .map(element => element.innerText || element.ariaLabel || element.className)
}
