/*
 * Turns the live page into one plain snapshot of store state, visible text and touchable controls,
 * from which moves are chosen. The reading happens inside the browser, so the result must be plain
 * data that can travel back to the test process. There the snapshot is condensed to one line, for
 * the trail and for recognising a screen met before.
 */
import type { AppState } from '../../src/app/core/store'

/**
 * The point is the element's centre in viewport pixels, so it holds only until the layout moves or
 * scrolls.
 */
export type Control = { label: string; x: number; y: number }

/** What the cashier sees. */
export type View = ReturnType<typeof readView>

/** Runs in the page: nothing from outside may be used in it. */
export function readView() {
  const state = (window as unknown as { getState: () => AppState }).getState()
  const { SceneSale: sale, HelperDialog, HelperAskPermission, HelperValueGetter, HelperLoading } = state
  const touchable = 'button:enabled, [role=button], [role=option], [role=tab], li, tbody tr, input, textarea, select'
  const controls = [...document.querySelectorAll<HTMLElement>(touchable)].flatMap((element): Control[] => {
    const { left, top, width, height } = element.getBoundingClientRect()
    const [x, y] = [left + width / 2, top + height / 2]
    // The centre must hit the element itself or something inside it. Under a modal
    // elementFromPoint gives another element, and outside the viewport null, for which contains
    // answers false.
    if (!width || !element.contains(document.elementFromPoint(x, y))) return []
    // Shortcut hints stay out of the label, because patterns such as /^confirmar abertura/ match
    // from its start.
    const parts = [...element.childNodes].filter(part => !(part instanceof Element && part.matches('.hotkey, kbd')))
    const text = parts
      .map(part => part.textContent)
      .join(' ')
      .trim()
    // An unset title is an empty string, so || is needed to reach the placeholder; the tag name is
    // the last resort.
    const named = element.ariaLabel || element.title || element.getAttribute('placeholder')
    const label = text || named || element.tagName
    return [{ label: label.replace(/\s+/g, ' ').slice(0, 40), x, y }]
  })
  const [dialog] = HelperDialog.dialogs
  return {
    scene: location.href.split('/').at(-1) ?? '',
    status: sale.saleStatus,
    /** The status in which this sale model waits for the next customer. */
    firstStatus: sale.initialSaleStatus,
    operation: sale.operation,
    /** Each sale has its own. */
    saleKey: sale.saleKey,
    isOpen: sale.saleInitialized || sale.productList.length > 0 || sale.paymentList.length > 0,
    lines: sale.productList.filter(line => !line.cancelled).length,
    payments: sale.paymentList.length,
    total: sale.totalFinal,
    remaining: sale.totalRemaining,
    /** Nothing is sold before cash has left the drawer. */
    needsBleed: sale.bleedGate !== null,
    typed: sale.interactiveHumanIn,
    typesComma: state.HelperSettings.general.useCommaForCents,
    dialog: dialog ? `${dialog.title}: ${dialog.text}`.slice(0, 160) : null,
    asksPermission: HelperAskPermission.visible,
    asksValue: HelperValueGetter.visible,
    isBusy: HelperLoading.show || sale.loading,
    isCovered: document.querySelector('.modal.show') !== null,
    // biome-ignore lint/performance/useDomNodeTextContent: only what is drawn counts, line by line
    text: document.body.innerText,
    controls,
  }
}

/**
 * calmDown counts its tries by this text, so a new total or typed text starts a new count. Two
 * uncancelled lines with a total of 10 read "2 itens, 10".
 */
export function describeView(view: View): string {
  const facts = [
    view.scene === 'Sale' ? view.status : view.scene,
    view.operation !== 'OPERATION_SALE' && view.operation,
    view.isOpen && `${view.lines} itens, ${view.total}`,
    view.payments > 0 && `${view.payments} pagamentos, faltam ${view.remaining}`,
    view.typed && `"${view.typed}"`,
    view.asksPermission && 'supervisor',
    view.asksValue && 'teclado',
    view.isBusy && 'ocupado',
    view.isCovered && 'coberto',
    view.dialog,
  ]
  // Facts that don't apply are false, null or empty, and drop out here.
  return facts.filter(Boolean).join('; ')
}
