/** The three tones of a drawing: the colour itself, its shade and its light. */
type Tones = { base: string; dark: string; light: string }

/**
 * These four don't follow the colour that a drawing is given, so labels, leaves and crusts look
 * the same on every product.
 */
const CREAM = '#fbf6ea'
const INK = '#3a3330'
const GREEN = '#5b9a45'
const CRUST = '#d9a05b'

/**
 * x and y are the upper left corner. Only rx is written, and SVG then takes the same value for ry.
 * Like the other helpers it returns markup text; the drawings join these texts, and what comes
 * later is painted over what came before.
 */
const rect = (x: number, y: number, width: number, height: number, fill: string, radius = 0) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" fill="${fill}"/>`
const circle = (x: number, y: number, radius: number, fill: string) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}"/>`
/**
 * Width and height are radii here, unlike in rect: oval(80, 107, 52, 5) is 104 wide and 10 high.
 * The turn is in degrees, clockwise when positive, about the oval's own centre, so it doesn't move
 * the shape. At 0 the attribute is left out.
 */
const oval = (x: number, y: number, width: number, height: number, fill: string, turn = 0) =>
  `<ellipse cx="${x}" cy="${y}" rx="${width}" ry="${height}" fill="${fill}"${turn ? ` transform="rotate(${turn} ${x} ${y})"` : ''}/>`
const path = (data: string, fill: string) => `<path d="${data}" fill="${fill}"/>`
/**
 * Without fill="none" SVG would fill the curve in black. One text can hold several strokes, each
 * with its own M, and the round ends reach half the stroke width beyond the given points.
 */
const line = (data: string, stroke: string, width = 3) =>
  `<path d="${data}" fill="none" stroke="${stroke}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`

/**
 * Stands apart from the table because two drawings use it: burger with its own tones, meal with
 * green ones. It must be declared above DRAWINGS, which reads it while being built. The tones
 * colour only the filling; the buns and the patty are fixed. The dark strip comes last to cover
 * the patty's upper edge.
 */
const drawBurger = ({ base, dark, light }: Tones) =>
  path('M30 56c0-22 22-34 50-34s50 12 50 34z', '#dd9f45') +
  [
    [62, 36],
    [80, 32],
    [98, 37],
    [72, 46],
    [92, 47],
  ]
    .map(([x = 0, y = 0]) => oval(x, y, 4, 2.5, CREAM, 15))
    .join('') +
  rect(28, 56, 104, 8, light, 4) +
  path('M28 64h104l-8 9-12-5-12 6-12-6-12 6-12-6-12 6-12-5z', base) +
  rect(30, 72, 100, 14, '#6b3f24', 6) +
  path('M32 88h96v6c0 7-6 12-14 12H46c-8 0-14-5-14-12z', '#c98a3e') +
  rect(28, 70, 104, 3, dark)

/** Every drawing stands on the ground at 106, in a frame of 160 by 120. */
const DRAWINGS = {
  // Shows a layering that many others repeat: the body in base, a strip of dark on the right as
  // shade, a cream label, and a streak of light at the end so that it also shines across the
  // label. The body starts at 22 and is 84 high, which ends it on the ground at 106.
  can: ({ base, dark, light }) =>
    rect(58, 22, 44, 84, base, 6) +
    rect(88, 22, 14, 84, dark, 6) +
    rect(62, 16, 36, 8, '#c9cdd2', 3) +
    rect(58, 48, 44, 26, CREAM) +
    circle(80, 61, 8, base) +
    rect(63, 28, 4, 72, light, 2),
  // The dark path starts at 90,34, where the neck ends, and repeats the body's right-hand curve
  // number for number. If the outline changes, both paths must change, or the shade will stick out
  // or leave a gap.
  bottle: ({ base, dark, light }) =>
    path('M70 20h20v14c0 8 12 12 12 26v38a8 8 0 0 1-8 8H66a8 8 0 0 1-8-8V60c0-14 12-18 12-26z', base) +
    path('M90 34c0 8 12 12 12 26v38a8 8 0 0 1-8 8h-6V34z', dark) +
    rect(69, 12, 22, 10, INK, 2) +
    rect(58, 62, 44, 24, CREAM) +
    rect(66, 70, 28, 4, base) +
    rect(66, 77, 18, 3, light),
  wine: ({ base, dark, light }) =>
    path('M73 14h14v26c0 8 11 10 11 22v38a6 6 0 0 1-6 6H68a6 6 0 0 1-6-6V62c0-12 11-14 11-22z', base) +
    path('M87 40c0 8 11 10 11 22v38a6 6 0 0 1-6 6h-6V14h1z', dark) +
    rect(72, 12, 16, 12, light, 2) +
    rect(62, 66, 36, 24, CREAM) +
    line('M70 74h20M70 81h12', base, 2.5),
  carton: ({ base, dark, light }) =>
    path('M56 40l10-18h36l6 18z', light) +
    rect(56, 40, 36, 66, base) +
    path('M92 40h16v66H92z', dark) +
    rect(66, 14, 36, 9, dark) +
    rect(62, 56, 24, 28, CREAM) +
    circle(74, 70, 8, base),
  // The straw comes first, so the glass hides its lower end. The glass itself has a fixed colour;
  // the tones belong to the drink, which starts at 46 and leaves 16 units of empty glass below the
  // rim at 30.
  glass: ({ base, dark, light }) =>
    line('M90 40l10-28h10', GREEN, 4) +
    path('M56 30h48l-6 72a4 4 0 0 1-4 4H66a4 4 0 0 1-4-4z', '#dfe9ee') +
    path('M58 46h44l-5 54H63z', base) +
    path('M84 46h18l-5 54H84z', dark) +
    circle(72, 60, 4, light) +
    circle(78, 74, 3, light),
  // Only the drink takes the colour. The larger dark oval beneath the base one leaves a ring that
  // reads as the inside of the cup.
  cup: ({ base, dark }) =>
    line('M104 60c16-4 16 26-4 24', '#c9cdd2', 6) +
    path('M50 50h56v22c0 20-12 28-28 28S50 92 50 72z', '#f4f2ee') +
    path('M92 50h14v22c0 16-8 24-18 27z', '#d9d6d0') +
    oval(78, 50, 28, 7, dark) +
    oval(78, 51, 23, 5, base) +
    rect(42, 100, 72, 6, '#c9cdd2', 3) +
    line('M70 36c-5-6 5-8 0-16M86 36c-5-6 5-8 0-16', '#b9b4ac', 3),
  // Toppings alternate by index: even ones are light at y 50, odd ones yellow at y 56, so they
  // don't lie in a straight row.
  bowl: ({ base, dark, light }) =>
    path('M34 56h92c0 30-18 48-46 48S34 86 34 56z', '#f4f2ee') +
    path('M104 56h22c0 26-14 43-36 47 10-10 14-28 14-47z', '#d9d6d0') +
    oval(80, 56, 46, 14, dark) +
    oval(80, 54, 40, 11, base) +
    [62, 74, 88, 98].map((x, index) => circle(x, 50 + (index % 2) * 6, 6, index % 2 ? '#f4cf3f' : light)).join(''),

  pack: ({ base, dark, light }) =>
    path('M54 24h52l4 78a4 4 0 0 1-4 4H54a4 4 0 0 1-4-4z', base) +
    path('M92 24h14l4 78a4 4 0 0 1-4 4H92z', dark) +
    rect(52, 16, 56, 10, light, 2) +
    rect(58, 46, 36, 34, CREAM) +
    line('M65 56h22M65 63h22M65 70h12', base, 3),
  sack: ({ base, dark, light }) =>
    path('M46 30c-6 26-8 52-4 70 1 4 4 6 8 6h60c4 0 7-2 8-6 4-18 2-44-4-70z', base) +
    path('M96 30h18c6 26 8 52 4 70-1 4-4 6-8 6H96z', dark) +
    path('M46 30l-4-12h76l-4 12z', light) +
    oval(76, 70, 24, 20, CREAM) +
    oval(69, 68, 3, 8, base, 20) +
    oval(78, 73, 3, 8, base, -15) +
    oval(86, 66, 3, 8, base, 25),
  // The side face narrows from 84 high at the front edge to 72 at the back (28 to 100), which
  // gives the box its depth.
  box: ({ base, dark, light }) =>
    rect(48, 22, 50, 84, base) +
    path('M98 22l14 6v72l-14 6z', dark) +
    circle(73, 56, 18, CREAM) +
    circle(73, 56, 10, light) +
    rect(56, 84, 34, 6, CREAM),
  // The shade's corners use the radius 10 of the body's rect, so the two outlines match. The lid
  // ends at 33, one unit below the body's top, so that no gap shows.
  jar: ({ base, dark, light }) =>
    rect(52, 32, 56, 74, base, 10) +
    path('M90 32h8a10 10 0 0 1 10 10v54a10 10 0 0 1-10 10h-8z', dark) +
    rect(54, 18, 52, 15, '#c9cdd2', 3) +
    rect(52, 52, 56, 30, CREAM) +
    circle(80, 67, 9, base) +
    oval(80, 59, 5, 2, GREEN) +
    rect(58, 38, 4, 10, light, 2),
  // The body is cream whatever the colour, so its shade is a fixed darker cream; the dark tone
  // would only suit the lid, which is coloured.
  tub: ({ base, dark, light }) =>
    path('M44 42h72l-7 60a4 4 0 0 1-4 4H55a4 4 0 0 1-4-4z', CREAM) +
    path('M98 42h18l-7 60a4 4 0 0 1-4 4h-9z', '#e5dfd0') +
    rect(40, 32, 80, 11, base, 3) +
    rect(98, 32, 22, 11, dark, 3) +
    path('M50 62h60l-3 22H53z', base) +
    rect(60, 69, 40, 7, light, 3),
  bar: ({ base, dark, light }) =>
    rect(30, 44, 100, 44, base, 2) +
    rect(30, 76, 100, 12, dark, 2) +
    path('M106 44h24v44h-24z', '#6b3f24') +
    line('M118 44v44M106 66h24', '#4c2b18', 2) +
    rect(42, 56, 50, 14, CREAM) +
    rect(48, 61, 30, 4, light),
  biscuits: ({ base, dark, light }) =>
    rect(28, 46, 78, 44, base, 8) +
    rect(28, 78, 78, 12, dark, 6) +
    rect(42, 56, 46, 16, CREAM) +
    rect(50, 62, 30, 4, light) +
    circle(112, 78, 26, CRUST) +
    circle(112, 78, 21, '#e8bb78') +
    [
      [104, 70],
      [118, 70],
      [111, 80],
      [102, 86],
      [121, 86],
    ]
      .map(([x = 0, y = 0]) => circle(x, y, 2, '#a8713a'))
      .join(''),
  candy: ({ base, dark, light }) =>
    path('M56 66L26 46v40z', light) +
    path('M104 66l30-20v40z', light) +
    oval(80, 66, 32, 24, base) +
    path('M80 42c20 0 32 10 32 24S100 90 80 90c12-10 14-36 0-48z', dark) +
    line('M62 54c6-5 14-6 20-5', CREAM, 4),
  // The paper cup comes first, and the ball covers the middle of its rim. The shade is a half
  // circle with the ball's radius of 32, closed by a flatter curve into a crescent. The dashes
  // lean left for even indexes and right for odd ones: the first is "M66 46l-5 3", the second "M80
  // 42l5 3".
  truffle: ({ base, dark, light }) =>
    path('M44 84h72l-8 20H52z', '#d98fa8') +
    line('M58 86l4 16M72 86l2 16M88 86l-2 16M102 86l-4 16', '#b86f89', 2) +
    circle(80, 62, 32, base) +
    path('M80 30a32 32 0 0 1 0 64c18-14 18-50 0-64z', dark) +
    [
      [66, 46],
      [80, 42],
      [94, 50],
      [62, 62],
      [78, 60],
      [96, 68],
      [70, 78],
      [86, 80],
    ]
      .map(([x = 0, y = 0], index) => line(`M${x} ${y}l${index % 2 ? 5 : -5} 3`, light, 3))
      .join(''),
  icecream: ({ base, dark, light }) =>
    path('M36 54h88l-8 48a5 5 0 0 1-5 4H49a5 5 0 0 1-5-4z', CREAM) +
    path('M40 74h80l-3 18H43z', base) +
    circle(60, 46, 20, light) +
    circle(100, 46, 20, dark) +
    circle(80, 38, 22, base) +
    rect(32, 52, 96, 8, CREAM, 3),

  cheese: ({ base, dark, light }) =>
    path('M24 74l78-40c18 6 30 20 34 40z', light) +
    rect(24, 74, 112, 32, base) +
    rect(24, 96, 112, 10, dark) +
    circle(52, 88, 8, dark) +
    circle(84, 84, 6, dark) +
    circle(112, 92, 7, dark) +
    oval(96, 60, 9, 5, base),
  ham: ({ base, dark, light }) =>
    oval(80, 70, 52, 36, dark) +
    oval(76, 66, 50, 34, '#fbe9e2') +
    oval(76, 66, 44, 28, base) +
    oval(64, 60, 16, 9, light, -15) +
    circle(92, 74, 6, '#fbe9e2'),
  // Painted from back to front: a darker row, a paler row standing in its gaps (56 lies between 44
  // and 68), and then the tray, which hides the lower part of both.
  eggs: ({ base, dark, light }) =>
    [44, 68, 92, 116].map(x => oval(x, 60, 12, 17, '#ecd9bd')).join('') +
    [56, 80, 104].map(x => oval(x, 68, 12, 17, '#f6e9d3') + oval(x - 4, 60, 2.5, 4, '#ffffff', 20)).join('') +
    path('M26 72h108l-8 32a4 4 0 0 1-4 2H38a4 4 0 0 1-4-2z', base) +
    rect(32, 92, 96, 6, dark) +
    line('M44 78v8M68 78v8M92 78v8M116 78v8', light, 3),

  // The crescent belongs to the front fruit: it starts at 70 - 30 = 40, the oval's top, and runs
  // 60 down with the same radii, 31 and 30. Moving that oval means moving this path.
  fruit: ({ base, dark, light }) =>
    oval(106, 80, 26, 25, dark) +
    oval(56, 78, 30, 28, base) +
    oval(84, 70, 31, 30, base) +
    path('M84 40a31 30 0 0 1 0 60c18-12 18-48 0-60z', dark) +
    line('M84 42c0-8 2-12 6-16', '#6b4a2a', 4) +
    path('M90 30c8-10 20-8 24-4-6 8-18 10-24 4z', GREEN) +
    oval(70, 58, 6, 9, light, 30),
  banana: ({ base, dark, light }) =>
    path('M46 22c-8 40 12 76 66 78 8 0 10-8 4-11-34-8-52-30-56-68z', dark) +
    path('M52 20c2 36 22 62 66 62 8 0 9-8 3-10-32-4-50-22-56-54z', base) +
    line('M60 26c6 24 22 40 46 46', light, 3) +
    rect(46, 14, 18, 10, '#8a6a2a', 3),
  pineapple: ({ base, dark, light }) =>
    path(
      'M80 44c-16-8-22-20-20-32 8 4 12 10 14 16 0-8 2-14 6-20 4 6 6 12 6 20 2-6 6-12 14-16 2 12-4 24-20 32z',
      GREEN,
    ) +
    oval(80, 74, 28, 33, base) +
    path('M80 41c16 0 28 15 28 33s-12 33-28 33c14-14 14-52 0-66z', dark) +
    line('M60 56l38 38M56 72l28 30M76 46l28 30M100 56l-38 38M104 72l-28 30M84 46L56 76', light, 2),
  // Goes from the dark outer leaves to the light middle one. The pairs mirror each other about x
  // 80, with opposite turns: 50 and 110, 64 and 96.
  leaves: ({ base, dark, light }) =>
    oval(50, 72, 24, 32, dark, -28) +
    oval(110, 72, 24, 32, dark, 28) +
    oval(64, 64, 22, 38, base, -12) +
    oval(96, 64, 22, 38, base, 12) +
    oval(80, 66, 18, 40, light) +
    line('M80 34v70M80 60l-10-10M80 60l10-10M80 80l-10-10M80 80l10-10', dark, 2.5),
  root: ({ base, dark, light }) =>
    oval(54, 80, 30, 24, dark, -10) +
    oval(104, 82, 30, 22, dark, 12) +
    oval(80, 66, 34, 28, base, -6) +
    oval(68, 58, 10, 6, light, -20) +
    [
      [88, 58],
      [98, 72],
      [76, 78],
      [50, 84],
      [112, 86],
    ]
      .map(([x = 0, y = 0]) => circle(x, y, 2, INK))
      .join(''),
  // The shade shares two points with the body, the tip at 28,104 and the shoulder at 118,46, and
  // takes the same lower curve between them.
  carrot: ({ base, dark, light }) =>
    line('M108 34c10-12 18-12 24-14M106 32c2-14 8-18 10-24M110 38c12-4 18 0 24 2', GREEN, 6) +
    path('M28 104c10-34 40-66 70-78 10 2 18 10 20 20-12 30-46 56-90 58z', base) +
    path('M28 104c34-14 66-34 86-66l4 8c-12 30-46 56-90 58z', dark) +
    line('M70 54l10 8M54 74l8 6M90 40l8 8', light, 3),
  // Three bowls inside each other, 120, 104 and 92 wide, share the cut edge at y 52 and the centre
  // at x 80; what each leaves uncovered becomes rind, white and flesh. The light strip then covers
  // the common edge.
  melon: ({ base, dark, light }) =>
    path('M20 52h120c0 32-26 54-60 54S20 84 20 52z', base) +
    path('M28 52h104c0 26-22 46-52 46S28 78 28 52z', '#f3efdc') +
    path('M34 52h92c0 22-20 40-46 40S34 74 34 52z', '#dd4b45') +
    [54, 72, 90, 108].map((x, index) => oval(x, 62 + (index % 2) * 10, 2.5, 4, INK)).join('') +
    rect(20, 49, 120, 4, light) +
    path('M126 52h14c0 32-26 54-60 54 26-6 46-26 46-54z', dark),

  bread: ({ base, dark, light }) =>
    oval(98, 74, 42, 22, dark, -14) +
    oval(66, 74, 46, 26, base, -14) +
    line('M40 76c12-2 22-8 30-16M60 84c12-4 22-10 30-18', light, 6),
  buns: ({ base, dark, light }) =>
    circle(50, 80, 25, dark) +
    circle(110, 80, 25, dark) +
    circle(80, 66, 32, base) +
    oval(68, 54, 12, 7, light, -25) +
    circle(88, 76, 3, dark) +
    circle(72, 82, 3, dark),
  loaf: ({ base, dark, light }) =>
    path('M28 58c-8-18 8-28 26-26h56c18-2 34 8 26 26v44a4 4 0 0 1-4 4H32a4 4 0 0 1-4-4z', base) +
    path('M36 60c-6-12 4-20 18-18h16c14-2 24 6 18 18v38H36z', '#f3dcae') +
    line('M104 38v66M120 40v64', dark, 3) +
    rect(42, 52, 5, 40, light, 2),
  // The icing's lower edge runs from right to left: five drips of 18 and a last one of 16 make up
  // the full width of 106, so a changed width needs other drips.
  cake: ({ base, dark, light }) =>
    path('M28 58l70-26c20 4 32 14 36 26z', base) +
    rect(28, 58, 106, 14, '#f0c27a') +
    rect(28, 72, 106, 8, dark) +
    rect(28, 80, 106, 20, '#e5ae5e') +
    path('M28 58h106v7c-6 8-12 8-18 0-6 8-12 8-18 0-6 8-12 8-18 0-6 8-12 8-18 0-6 8-12 8-18 0-5 7-11 7-16 0z', base) +
    circle(98, 34, 7, '#c8352b') +
    oval(70, 50, 14, 3, light, -12),
  croissant: ({ base, dark, light }) =>
    path('M22 92c2-36 26-60 58-60s56 24 58 60c-8 2-14-2-18-8-8-14-22-22-40-22s-32 8-40 22c-4 6-10 10-18 8z', base) +
    line('M38 62l16 16M58 42l8 24M102 42l-8 24M122 62l-16 16', dark, 5) +
    line('M66 38c8-2 20-2 28 0', light, 4),
  burger: drawBurger,
  // Reuses the burger with lettuce colours of its own, because the tones passed in are for the cup
  // beside it. Each point is scaled first and then moved: the burger's right edge at 132 lands at
  // 132 × 0.82 - 6 = 102.24, just left of the cup at 104, and its bottom at 106 lands at 104.92,
  // close to the ground.
  meal: tones =>
    `<g transform="translate(-6 18) scale(.82)">${drawBurger({ ...tones, base: GREEN, dark: '#3f7a33', light: '#f2b93b' })}</g>` +
    path('M104 40h36l-5 62a4 4 0 0 1-4 4h-18a4 4 0 0 1-4-4z', tones.base) +
    path('M126 40h14l-5 62a4 4 0 0 1-4 4h-5z', tones.dark) +
    rect(101, 34, 42, 8, CREAM, 3) +
    line('M122 34l6-24h8', tones.dark, 4),
  // The remainder gives uneven tops that are the same on every run: 18, 25, 32, 23, 30 and 21.
  // Each stick is 60 long, so the lowest ends at 92, still behind the box that is painted
  // afterwards.
  fries: ({ base, dark, light }) =>
    [50, 60, 70, 80, 90, 100]
      .map((x, index) => rect(x, 18 + ((index * 7) % 16), 9, 60, index % 2 ? '#f4cf3f' : '#e3b02f', 1))
      .join('') +
    path('M42 52c12 12 64 12 76 0l-8 50a5 5 0 0 1-5 4H55a5 5 0 0 1-5-4z', base) +
    path('M102 59c7-2 12-4 16-7l-8 50a5 5 0 0 1-5 4h-9z', dark) +
    circle(78, 82, 10, light),
  // The marks at 36 and 130 start at 89 and the others at 92, because the edge curves upwards
  // towards its ends.
  pastel: ({ base, dark, light }) =>
    path('M24 92c4-40 28-62 58-62s52 22 56 62c-38 12-76 12-114 0z', base) +
    line('M24 92c38 12 76 12 114 0', dark, 7) +
    [36, 52, 68, 84, 100, 116, 130].map(x => line(`M${x} ${x > 40 && x < 126 ? 92 : 89}v9`, light, 2.5)).join('') +
    circle(70, 56, 5, light) +
    circle(94, 64, 7, light) +
    circle(60, 74, 4, light),
  drop: ({ base, dark, light }) =>
    path('M82 14c6 26 36 42 36 66 0 16-16 26-36 26S46 96 46 80c0-24 30-40 36-66z', base) +
    path('M82 14c6 26 36 42 36 66 0 16-16 26-36 26 22-20 18-60 0-92z', dark) +
    [
      [66, 70],
      [78, 56],
      [72, 88],
      [92, 76],
      [88, 94],
    ]
      .map(([x = 0, y = 0]) => circle(x, y, 2.5, light))
      .join(''),
  // The radii 46 and 39 leave a crust 7 wide. Each topping has its highlight 2 up and to the left,
  // and the cuts come last so that they also run across the toppings.
  pizza: ({ base, dark, light }) =>
    circle(80, 62, 46, CRUST) +
    circle(80, 62, 39, '#f4cf6a') +
    [
      [62, 44],
      [92, 42],
      [106, 66],
      [84, 68],
      [58, 70],
      [76, 90],
    ]
      .map(([x = 0, y = 0]) => circle(x, y, 8, base) + circle(x - 2, y - 2, 3, light))
      .join('') +
    line('M80 62L80 22M80 62l35 20M80 62L45 82', dark, 1.5),

  cleaner: ({ base, dark, light }) =>
    line('M96 50c14 0 14 26 2 28', dark, 7) +
    path('M64 30h22v12c0 6 14 10 14 24v34a6 6 0 0 1-6 6H56a6 6 0 0 1-6-6V66c0-14 14-18 14-24z', base) +
    path('M86 42c0 6 14 10 14 24v34a6 6 0 0 1-6 6h-8z', dark) +
    rect(63, 16, 24, 15, '#2c6cab', 3) +
    rect(54, 68, 36, 24, CREAM) +
    path('M72 72c4 5 6 8 6 11a6 6 0 0 1-12 0c0-3 2-6 6-11z', light),
  soap: ({ base, dark, light }) =>
    path('M62 40h36c8 8 8 20 4 30 4 10 2 24-2 32a6 6 0 0 1-6 4H66a6 6 0 0 1-6-4c-4-8-6-22-2-32-4-10-4-22 4-30z', base) +
    path('M90 40h8c8 8 8 20 4 30 4 10 2 24-2 32a6 6 0 0 1-6 4h-6z', dark) +
    rect(68, 30, 24, 11, '#c8352b', 2) +
    rect(75, 16, 10, 15, '#c8352b', 2) +
    rect(60, 58, 36, 22, CREAM) +
    circle(72, 69, 6, light) +
    circle(85, 67, 4, light),
  sponge: ({ base, dark, light }) =>
    rect(34, 60, 92, 32, base, 5) +
    rect(34, 88, 92, 16, '#4b8b3b', 5) +
    rect(42, 36, 92, 24, light, 5) +
    rect(42, 56, 92, 8, dark, 3) +
    [50, 66, 84, 104, 116].map((x, index) => oval(x, 72 + (index % 2) * 8, 4, 3, dark)).join(''),
  // Each pair is the upper left corner of a roll's body. The top roll is listed first, since the
  // lower two overlap it: its bottom curve reaches 22 + 34 + 6 = 62, while their upper ovals begin
  // at 66 - 8 = 58. The lower ones end at 66 + 34 + 6 = 106.
  rolls: ({ base, dark, light }) =>
    [
      [56, 22],
      [34, 66],
      [82, 66],
    ]
      .map(
        ([x = 0, y = 0]) =>
          rect(x, y, 44, 34, '#eef2f5') +
          rect(x + 32, y, 12, 34, '#d3dce3') +
          oval(x + 22, y + 34, 22, 6, '#d3dce3') +
          oval(x + 22, y, 22, 8, '#ffffff') +
          oval(x + 22, y, 22, 8, light) +
          oval(x + 22, y, 8, 3, dark) +
          rect(x, y + 14, 44, 3, base),
      )
      .join(''),
  basket: ({ base, dark, light }) =>
    line('M44 54c4-46 68-46 72 0', dark, 6) +
    circle(64, 50, 13, '#cf3b33') +
    circle(92, 48, 13, '#f3952c') +
    rect(72, 28, 14, 30, GREEN, 4) +
    path('M30 56h100l-10 46a5 5 0 0 1-5 4H45a5 5 0 0 1-5-4z', base) +
    line('M36 72h88M40 88h80M56 58l4 46M80 58v46M104 58l-4 46', light, 3),
  gift: ({ base, dark, light }) =>
    rect(36, 54, 88, 52, base) +
    rect(100, 54, 24, 52, dark) +
    rect(30, 40, 100, 18, light) +
    rect(72, 40, 16, 66, CREAM) +
    line('M80 40c-30-2-34-24-16-24 10 0 14 12 16 24 2-12 6-24 16-24 18 0 14 22-16 24', dark, 6),
  // The contact is 10 wide on a body of 22, hence the shift of 6. The plus signs don't follow the
  // list: their centres, 53, 77 and 101, are each position plus 11 and must be moved by hand.
  battery: ({ base, dark, light }) =>
    [42, 66, 90]
      .map(x => rect(x + 6, 22, 10, 8, '#c9cdd2', 1) + rect(x, 28, 22, 78, INK, 3) + rect(x, 28, 22, 28, base, 3))
      .join('') +
    rect(114, 28, 6, 78, dark, 2) +
    line('M53 36v10M48 41h10M77 36v10M72 41h10M101 36v10M96 41h10', light, 2.5),
  bag: ({ base, dark, light }) =>
    line('M62 46c0-34 36-34 36 0', dark, 6) +
    path('M40 42h80l6 60a4 4 0 0 1-4 4H38a4 4 0 0 1-4-4z', base) +
    path('M104 42h16l6 60a4 4 0 0 1-4 4h-16z', dark) +
    path('M80 94c-18-12-20-22-14-28 5-4 11-2 14 4 3-6 9-8 14-4 6 6 4 16-14 28z', light),
} satisfies Record<string, (tones: Tones) => string>

/** What is drawn, and the colour that tells it from its neighbours. */
export type Drawing = readonly [kind: keyof typeof DRAWINGS, color: string]

/**
 * Turns a kind and one colour into a complete SVG text. The colour becomes three tones, the kind
 * picks the function that places them, and the frame goes around the result. Equal input gives
 * equal text, as nothing here is random or kept.
 */
export function drawPicture([kind, color]: Drawing): string {
  // Shade goes toward a near-black and not pure black, light toward white. For '#2c6cab' this
  // gives '#295a8d' and '#8baed1'.
  const tones = { base: color, dark: mix(color, '#1d1a22', 0.22), light: mix(color, '#ffffff', 0.45) }
  // The faint shadow comes before the drawing so that it lies underneath; centred at 107, it shows
  // on both sides of the ground line. The output is twice the size of the viewBox, so drawings
  // keep to 160 by 120. The xmlns is needed for the text to work as an image of its own.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 120" width="320" height="240">${oval(80, 107, 52, 5, '#00000014')}${DRAWINGS[kind](tones)}</svg>`
}

/** A colour moved by this part of the way to another one. */
function mix(color: string, other: string, part: number): string {
  // Reads red, green and blue from positions 1, 3 and 5, after the '#', so both colours must have
  // six hex digits. Each channel moves separately: red 0x2c is 44, and 45% of the way to 255 gives
  // 138.95, rounded to 139.
  const channels = [1, 3, 5].map(start => {
    const [from, to] = [color, other].map(hex => Number.parseInt(hex.slice(start, start + 2), 16))
    return Math.round((from ?? 0) + ((to ?? 0) - (from ?? 0)) * part)
  })
  // A channel below 16 has a single hex digit, and without the padding the colour would be too
  // short: 6 must become '06'.
  return `#${channels.map(channel => channel.toString(16).padStart(2, '0')).join('')}`
}
