/*
 * Puts the terminal, in whatever state it stands, through a list of sizes, zooms, themes and brand
 * colours and gathers the faults that findVisualFaults reports in the page. For each look, wear
 * sets the viewport and the settings and waits for the page to settle, and only then is anything
 * measured. The faults are merged by their text, so one that shows in several looks comes back
 * once, with those looks in brackets. The terminal is left in the usual look afterwards, whatever
 * it wore before.
 */
import type { Terminal } from '../terminal'
import { type Exemption, findVisualFaults } from './findVisualFaults'
import { waitForFrame } from './inPage'

/** All that may look otherwise, and why. */
const EXEMPTIONS: readonly Exemption[] = [
  { where: '.SaleActionBar', kinds: ['sideways'], why: 'it scrolls under a finger, and the way on stays in view' },
  { where: '.CatalogCategoryRail', kinds: ['sideways'], why: 'it scrolls under a finger' },
  {
    where: '.CatalogCard',
    kinds: ['covered', 'pale text'],
    why: 'the last row scrolls clear of the order on top of it',
  },
  { where: '.PriceCheckerLayout .band', kinds: ['no edge'], why: "a sign in the band's corner" },
  { where: '.CatalogOrderDialog .close', kinds: ['no edge'], why: "a sign in the dialog's corner" },
  { where: '.CollectorEntry .open', kinds: ['covered'], why: 'the sign of its menu stands in its corner' },
  { where: '.CollectorEntry .btn', kinds: ['no edge'], why: 'a sign on a card that has edges' },
  { where: '.SumaryPanelProductListEmpty', kinds: ['pale text'], why: 'a watermark: the sale is seen to be empty' },
]

const USUAL = { width: 1366, height: 768 }
const SMALL = { width: 1024, height: 768 }
const UPRIGHT = { width: 768, height: 1366 }

type Look = {
  size: typeof USUAL
  zoom?: number
  theme?: 'light' | 'dark'
  brandColor?: string | null
  /** Colours are the same at every size: they are measured once each. */
  measuresColors?: boolean
}

/**
 * Three sizes at two zooms make six looks, and two themes with three brand colours make six more.
 * Only the second six take a screenshot.
 */
const LOOKS: readonly Look[] = [
  ...[USUAL, SMALL, UPRIGHT].flatMap(size => [1.4, 1].map(zoom => ({ size, zoom }))),
  ...(['light', 'dark'] as const).flatMap(theme =>
    [null, '#fff176', '#1a1a2e'].map(brandColor => ({ size: USUAL, theme, brandColor, measuresColors: true })),
  ),
]

/** Shows the state in which the terminal stands on each screen and in each colour, and answers what is wrong there. */
export async function lookAtEachScreen(terminal: Terminal): Promise<string[]> {
  const faults = new Map<string, string[]>()
  for (const look of LOOKS) {
    await wear(terminal, look)
    const picture = look.measuresColors ? await terminal.page.screenshot({ encoding: 'base64' }) : null
    for (const fault of await terminal.evaluate(findVisualFaults, EXEMPTIONS, picture)) {
      // The text of a fault is its key: one found at the first two zooms of the usual size ends in
      // "[1366×768 140 %, 1366×768]".
      faults.set(fault, [...(faults.get(fault) ?? []), describe(look)])
    }
  }
  await wear(terminal, { size: USUAL })
  return [...faults].map(([fault, looks]) => `${fault} [${looks.join(', ')}]`)
}

/**
 * A zoom of 1 gives false and a look without theme or brand colour gives undefined or null; the
 * filter drops them. The dark look in yellow reads "1366×768 dark #fff176".
 */
const describe = ({ size, zoom = 1, theme, brandColor }: Look) =>
  [`${size.width}×${size.height}`, zoom !== 1 && `${zoom * 100} %`, theme, brandColor].filter(Boolean).join(' ')

/**
 * The defaults make each look complete: one that names no theme or brand colour goes back to light
 * and unbranded, so nothing of the look before it remains.
 */
async function wear(terminal: Terminal, { size, zoom = 1, theme = 'light', brandColor = null }: Look) {
  await terminal.page.setViewport(size)
  await terminal.evaluate(
    ({ zoom, theme, brandColor }) => {
      type Settings = { general: object; store: object }
      const { getState, dispatch } = window as unknown as {
        getState: () => { HelperSettings: Settings }
        dispatch: (action: object) => void
      }
      const { general, store } = getState().HelperSettings
      // The present settings are spread first, so that only the look's own values replace them and
      // the rest of both groups survives.
      const data = {
        general: { ...general, theme, applicationZoom: zoom },
        store: { ...store, terminalBranding: brandColor !== null, brandColor },
      }
      document.body.style.zoom = String(zoom)
      dispatch({ type: 'HELPER_SETTINGS', data })
    },
    { zoom, theme, brandColor },
  )
  // What measures itself needs one picture to be laid out, and one to be drawn.
  for (let frame = 0; frame < 3; frame += 1) await terminal.evaluate(waitForFrame)
  // This comes on top of the frames at each change of look: twelve looks and the final reset add
  // about two seconds.
  await new Promise(resolve => setTimeout(resolve, 150))
}
