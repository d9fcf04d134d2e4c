/** Runs in the terminal's page: nothing from outside may be used in it. */

export type Exemption = { where: string; kinds: readonly FaultKind[]; why: string }
export type FaultKind = 'cut' | 'broken' | 'outside' | 'covered' | 'sideways' | 'pale text' | 'no edge'
type Box = { left: number; top: number; right: number; bottom: number }

/**
 * What somebody in front of the window could not read or touch: texts that are cut or broken inside a word, what lies
 * outside or under something else, and with a picture of the window (PNG, Base64) what does not stand out from its ground.
 */
export async function findVisualFaults(exemptions: readonly Exemption[], picture: string | null): Promise<string[]> {
  // A set, because the same word cut twice in one place gives the same line, which is then told
  // once.
  const faults = new Set<string>()
  // With dialogs open only the last `.modal` in the document is examined, so buttons that a dialog
  // dims do not count as covered.
  const front = [...document.querySelectorAll<HTMLElement>('.modal')].at(-1) ?? document.body
  const tell = (kind: FaultKind, element: Element, detail = '') => {
    // `closest` lets a selector that names a container exempt everything inside it, but only for
    // the kinds listed with it.
    if (exemptions.some(({ where, kinds }) => kinds.includes(kind) && element.closest(where))) return
    const label = (element as HTMLElement).innerText || element.ariaLabel || ''
    const [name = ''] = [...element.classList].filter(name => !['btn', 'icon', 'datum'].includes(name))
    const place = name || element.parentElement?.className || element.tagName
    faults.add(`${kind}: ${place} "${label.replace(/\s+/g, ' ').slice(0, 40)}" ${detail}`.trim())
  }

  /** What is seen of a place: the window, and each frame around it that cuts or scrolls. */
  const getView = (element: Element): Box & { scrolls: boolean } => {
    // Starts as the whole window and only shrinks: each frame that clips is intersected with it,
    // separately for each axis. `scrolls` stays true once one frame on the way up really has more
    // content than room.
    const view = { left: 0, top: 0, right: innerWidth, bottom: innerHeight, scrolls: false }
    for (let frame: Element | null = element; frame && frame !== document.body; frame = frame.parentElement) {
      const { overflowX, overflowY, position } = getComputedStyle(frame)
      const box = frame.getBoundingClientRect()
      const scrollsX = /auto|scroll/.test(overflowX) && frame.scrollWidth > frame.clientWidth + 1
      const scrollsY = /auto|scroll/.test(overflowY) && frame.scrollHeight > frame.clientHeight + 1
      if (scrollsX || scrollsY) view.scrolls = true
      if (overflowX !== 'visible') {
        view.left = Math.max(view.left, box.left)
        view.right = Math.min(view.right, box.right)
      }
      if (overflowY !== 'visible') {
        view.top = Math.max(view.top, box.top)
        view.bottom = Math.min(view.bottom, box.bottom)
      }
      // A fixed element is normally placed against the window, so frames further out do not cut
      // it. Its own box has already been counted, which is why this comes last.
      if (position === 'fixed') break
    }
    return view
  }
  const isShown = (element: Element) => element.checkVisibility({ opacityProperty: true, visibilityProperty: true })
  /** Under a button that stays while its bar scrolls, the others are only scrolled away. */
  const isPinned = (top: Element) => {
    const pinned = top.closest<HTMLElement>('button, header')
    return pinned !== null && getComputedStyle(pinned).position === 'sticky'
  }
  const isOnTop = (element: Element, x: number, y: number) => {
    const top = document.elementFromPoint(x, y)
    // A hit on a child, such as the icon in a button, counts as the element itself, and so does a
    // hit on an ancestor. Outside the window `elementFromPoint` gives null, which counts as not on
    // top.
    return top !== null && (element.contains(top) || top.contains(element) || isPinned(top))
  }

  // ---------- texts ----------
  const texts: { element: HTMLElement; box: DOMRect }[] = []
  const walker = document.createTreeWalker(front, NodeFilter.SHOW_TEXT)
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const element = node.parentElement
    const text = node.nodeValue ?? ''
    if (!element || !text.trim() || !isShown(element) || element.closest('option, script, style, svg')) continue
    const range = document.createRange()
    const view = getView(element)
    // A line may wrap at spaces, hyphens, slashes, dashes and middle dots, so these separate
    // words: "12/05" is measured as "12" and "05", and a wrap between them is no fault.
    for (const { index, 0: word } of text.matchAll(/[^\s\-/–·]+/g)) {
      range.setStart(node, index)
      range.setEnd(node, index + word.length)
      const lines = [...range.getClientRects()].filter(({ width }) => width > 0)
      const [box] = lines
      if (!box) continue
      // A range has one rectangle for each line it touches. With a height of 20, a piece 24 lower
      // is on another line, one 3 lower is not.
      if (lines.some(({ top }) => Math.abs(top - box.top) > box.height / 2)) tell('broken', element, word)
      // Above and below the letters a line has air, which may be cut.
      const air = box.height * 0.25
      // Sideways one pixel is forgiven for rounding, vertically a quarter of the height: a box 20
      // high may stick out by 5.
      const isCut =
        box.left < view.left - 1 ||
        box.right > view.right + 1 ||
        box.top + air < view.top ||
        box.bottom - air > view.bottom
      if (isCut && !view.scrolls) tell('cut', element, word)
      // Stricter than `isCut` vertically: a word partly scrolled away is neither tested for cover
      // nor kept in `texts` for the contrast further down.
      const isInView = box.top >= view.top && box.bottom <= view.bottom && !isCut
      if (isInView && !isOnTop(element, box.left + box.width / 2, box.top + box.height / 2)) {
        // Where the element lets touches through, the hit test finds what lies beneath it, so a
        // miss proves nothing.
        if (getComputedStyle(element).pointerEvents !== 'none') tell('covered', element, word)
      } else if (isInView) texts.push({ element, box })
    }
    const isDotted =
      getComputedStyle(element).textOverflow === 'ellipsis' && element.scrollWidth > element.clientWidth + 1
    if (isDotted) tell('cut', element, '…')
  }

  // ---------- controls ----------
  const controls = [...front.querySelectorAll<HTMLElement>('button, input, select, textarea, output, [role=button]')]
  const inView: { element: HTMLElement; box: DOMRect }[] = []
  for (const element of controls.filter(isShown)) {
    const box = element.getBoundingClientRect()
    // Begins at the parent, since a textarea with long content scrolls by itself and would
    // otherwise pass for an element in a scrolling list.
    const view = getView(element.parentElement ?? element)
    if (box.width < 2 || box.height < 2) continue
    const isWhole =
      box.left >= view.left - 1 &&
      box.right <= view.right + 1 &&
      box.top >= view.top - 1 &&
      box.bottom <= view.bottom + 1
    // Lists scroll; the answers of a dialog are always there.
    if (!isWhole && (!view.scrolls || element.closest('.modal-footer'))) tell('outside', element)
    if (!isWhole) continue
    inView.push({ element, box })
    // Inside a label a touch on the label reaches the control too. The control is already in
    // `inView`, so its edge is still measured.
    if (getComputedStyle(element).pointerEvents === 'none' || element.closest('label')) continue
    // Nine points, kept away from the rim: on a button of 100 by 40 they lie at 20, 50 and 80
    // across and 10, 20 and 30 down. One covered point is enough for a fault.
    const across = [0.2, 0.5, 0.8].flatMap(x => [0.25, 0.5, 0.75].map(y => [x, y] as const))
    const isCovered = across.some(([x, y]) => !isOnTop(element, box.left + box.width * x, box.top + box.height * y))
    if (isCovered) tell('covered', element)
  }
  const ruler = new OffscreenCanvas(1, 1).getContext('2d') as OffscreenCanvasRenderingContext2D
  // A placeholder is no text node, so the walker above does not meet it. It is measured on a
  // canvas against the field's width without padding.
  for (const field of front.querySelectorAll<HTMLInputElement>('input:placeholder-shown')) {
    const { paddingLeft, paddingRight } = getComputedStyle(field)
    const room = field.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight)
    // The style's short form, `font`, is empty where figures have a width of their own.
    const { fontWeight, fontSize, fontFamily } = getComputedStyle(field, '::placeholder')
    ruler.font = `${fontWeight} ${fontSize} ${fontFamily}`
    if (isShown(field) && ruler.measureText(field.placeholder).width > room + 1) tell('cut', field, field.placeholder)
  }
  for (const frame of front.querySelectorAll('*')) {
    const scrolls = /auto|scroll/.test(getComputedStyle(frame).overflowX) && frame.scrollWidth > frame.clientWidth + 1
    if (scrolls && isShown(frame)) tell('sideways', frame)
  }
  if (!picture) return [...faults]

  // ---------- contrast, in the picture ----------
  const bytes = Uint8Array.from(atob(picture), letter => letter.charCodeAt(0))
  const bitmap = await createImageBitmap(new Blob([bytes], { type: 'image/png' }))
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height)
  const context = canvas.getContext('2d', { willReadFrequently: true }) as OffscreenCanvasRenderingContext2D
  context.drawImage(bitmap, 0, 0)
  // Boxes from the page are used as pixel positions in here, so the picture has to show the window
  // at one pixel for each CSS pixel.
  const { data } = context.getImageData(0, 0, bitmap.width, bitmap.height)
  type Color = readonly [number, number, number]
  const readPixel = (x: number, y: number): Color => {
    const column = Math.min(bitmap.width - 1, Math.max(0, Math.round(x)))
    // Four bytes a pixel, row by row: in a picture 1366 wide, x 10 and y 2 give (2 * 1366 + 10) *
    // 4 = 10968. Positions beyond the rim take the nearest pixel inside.
    const at = (Math.min(bitmap.height - 1, Math.max(0, Math.round(y))) * bitmap.width + column) * 4
    return [data[at] ?? 0, data[at + 1] ?? 0, data[at + 2] ?? 0]
  }
  // Relative luminance as WCAG defines it: 0 for black, 1 for white.
  const getLuminance = (color: Color) => {
    const [red = 0, green = 0, blue = 0] = color.map(value => {
      const part = value / 255
      return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
    })
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue
  }
  const getContrast = (a: Color, b: Color) => {
    // Sorted, so the order of the two colours does not matter. The ratio runs from 1 for equal
    // colours to 21 for black on white.
    const [dark = 0, light = 0] = [getLuminance(a), getLuminance(b)].sort((x, y) => x - y)
    return (light + 0.05) / (dark + 0.05)
  }
  /** The colour that covers most of a place. */
  const findGround = (box: Box): Color => {
    const counts = new Map<string, { count: number; color: Color }>()
    for (let y = box.top; y < box.bottom; y += 1) {
      for (let x = box.left - 2; x < box.right + 2; x += 1) {
        const color = readPixel(x, y)
        // Dropping three bits puts eight neighbouring values into one group, 248 to 255 for
        // instance, so slight shading does not split the ground. The colour kept is the last one
        // read of its group.
        const key = color.map(value => value >> 3).join()
        counts.set(key, { count: (counts.get(key)?.count ?? 0) + 1, color })
      }
    }
    return [...counts.values()].reduce((most, next) => (next.count > most.count ? next : most)).color
  }

  for (const { element, box } of texts) {
    if (element.closest(':disabled, .disabled')) continue
    const { color, fontSize, fontWeight } = getComputedStyle(element)
    context.fillStyle = color
    // The canvas turns any CSS colour into four bytes. Without clearing, a translucent colour
    // would mix with the one drawn before it; the picture itself is already safe in `data`.
    context.clearRect(0, 0, 1, 1)
    context.fillRect(0, 0, 1, 1)
    const [red = 0, green = 0, blue = 0, alpha = 255] = context.getImageData(0, 0, 1, 1).data
    const ground = findGround(box)
    // Lays a translucent letter over its ground: black with alpha 128 on white gives 255 - 128 =
    // 127.
    const mix = (letter: number, under: number) => under + ((letter - under) * alpha) / 255
    const letter: Color = [mix(red, ground[0]), mix(green, ground[1]), mix(blue, ground[2])]
    const size = Number.parseFloat(fontSize)
    // Large or bold text needs a ratio of 3, other text 4.5. The 0.05 taken off below allows for
    // rounding: 4.46 passes, 4.44 is told.
    const isLarge = size >= 24 || (size >= 18.5 && Number(fontWeight) >= 700)
    const contrast = getContrast(letter, ground)
    if (contrast < (isLarge ? 3 : 4.5) - 0.05) tell('pale text', element, contrast.toFixed(2))
  }

  /** A green button shows on a blue ground of the same lightness. */
  const isOtherHue = (a: Color, b: Color) => Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]) > 100
  /** How strongly a side stands out from what lies before it. */
  const measureSide = (points: readonly (readonly [number, number])[], [stepX, stepY]: readonly [number, number]) => {
    const strengths = points.map(([x, y]) => {
      // Seven pixels in a row, from three outside the side to three inside, each compared with the
      // outermost. Another hue counts as 3, well above `EDGE`.
      const across = [-3, -2, -1, 0, 1, 2, 3].map(step => readPixel(x + stepX * step, y + stepY * step))
      const before = across[0] as Color
      return Math.max(...across.map(color => (isOtherHue(color, before) ? 3 : getContrast(color, before))))
    })
    // The second weakest of three points, so a single bad one is forgiven: 1.0, 1.4 and 2.0 give
    // 1.4.
    return strengths.sort((a, b) => a - b)[1] ?? 0
  }
  const EDGE = 1.35
  for (const { element, box } of inView) {
    if (!element.matches('.btn, .HomeMenuTile, .form-check-input') || element.matches(':disabled, .disabled')) continue
    const parts = [0.3, 0.5, 0.7]
    const { left, top, right, bottom, width, height } = box
    // A side within three pixels of the window's rim has nothing before it to compare with and is
    // left out. The steps point inwards, and `- 1` moves right and bottom onto the last pixel
    // inside.
    const sides = [
      top > 3 &&
        measureSide(
          parts.map(part => [left + width * part, top] as const),
          [0, 1],
        ),
      bottom < innerHeight - 3 &&
        measureSide(
          parts.map(part => [left + width * part, bottom - 1] as const),
          [0, -1],
        ),
      left > 3 &&
        measureSide(
          parts.map(part => [left, top + height * part] as const),
          [1, 0],
        ),
      right < innerWidth - 3 &&
        measureSide(
          parts.map(part => [right - 1, top + height * part] as const),
          [-1, 0],
        ),
    ].filter(side => side !== false)
    // One weak side is enough for a fault. If no side could be measured, the minimum is Infinity
    // and nothing is told.
    const weakest = Math.min(...sides)
    if (weakest < EDGE) tell('no edge', element, weakest.toFixed(2))
  }
  return [...faults]
}
