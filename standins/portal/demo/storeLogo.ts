/**
 * Composes the store's sign as SVG text when the module loads and exports it in Base64. The awning
 * is computed stripe by stripe and placed after the basket in the drawing, so it is painted over
 * what it overlaps.
 */
const STRIPES = [68, 100, 132, 164, 196, 228, 260]
  .map((left, index) => {
    // With seven stripes, starting on red makes both outer ones red.
    const [fill, shade] = index % 2 ? ['#fff6e3', '#e8dcc2'] : ['#c8352b', '#9d241d']
    // The awning narrows towards its rail.
    const top = 180 + (left - 180) * 0.84
    // The slanted side ends at left + 32 whatever top is: for left 164, top is 166.56, the edge
    // reaches 193.56, and 2.44 more gives 196.
    const cloth = `<path d="M${top} 34h27l${left + 32 - top - 27} 58h-32z" fill="${fill}"/>`
    return `${cloth}<path d="M${left} 92h32v8a16 16 0 0 1-32 0z" fill="${shade}"/>`
  })
  .join('')

/** The sign of the demo store: a striped awning over a basket of fruit. */
const SIGN = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 360 300" width="720" height="600">
<g transform="translate(0 -6)">
<circle cx="150" cy="150" r="21" fill="#c8352b"/><circle cx="208" cy="148" r="22" fill="#f3952c"/>
<path d="M166 160c-4-30 2-46 14-50 12 6 16 24 10 50z" fill="#5b9a45"/><circle cx="180" cy="158" r="19" fill="#f4cf3f"/>
<path d="M112 160h136l-13 46a8 8 0 0 1-8 6h-94a8 8 0 0 1-8-6z" fill="#8a5a34"/>
<path d="M118 176h124M123 193h114M146 162l6 48M180 162v48M214 162l-6 48" fill="none" stroke="#b98a5c" stroke-width="4"/>
<rect x="106" y="154" width="148" height="11" rx="3" fill="#6d4424"/>
${STRIPES}
<rect x="82" y="26" width="196" height="10" rx="3" fill="#6d4424"/>
</g>
<g fill="#43261a" font-family="Segoe UI, Roboto, Nimbus Sans, Arial, sans-serif" text-anchor="middle">
<text x="184" y="236" font-size="20" letter-spacing="9">MERCADO</text>
<text x="180" y="284" font-size="56" font-weight="700" letter-spacing="-1">Modelo</text>
</g>
</svg>`

export const STORE_LOGO = { extension: 'svg+xml', content: Buffer.from(SIGN).toString('base64') }
