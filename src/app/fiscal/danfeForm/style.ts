/** An A4 sheet less its margins. The heights here are those that `renderDanfe` counts on. */
export const DANFE_STYLE = `
  @page { size: A4; margin: 7mm }
  body { width: 196mm; margin: 0; color: #000; font: 8pt/1.15 Arial, 'Liberation Sans', sans-serif }
  section + section { break-before: page }
  @media print { section { display: flex; flex-direction: column; min-height: 280mm } .additional { margin-top: auto } }
  h1 { margin: 0; font-size: 13pt }
  h2 { margin: 1.5mm 0 0; font-size: 6.5pt; text-transform: uppercase }
  table { width: 100%; border-collapse: collapse }
  table + table { margin-top: -1px }
  th, td { box-sizing: border-box; padding: .4mm .8mm; border: 1px solid #000; vertical-align: top }
  small { display: block; font-size: 5pt; text-align: left; text-transform: uppercase }
  .amount { text-align: right; white-space: nowrap }
  .middle { text-align: center; vertical-align: middle }
  .note, .instalments, .additional td { font-size: 6.5pt }
  .stub { margin-bottom: 2mm; padding-bottom: 2mm; border-bottom: 1px dashed #000 }
  .stub tr { height: 8mm }
  .head { table-layout: fixed }
  .issuer { font-size: 10pt; overflow-wrap: anywhere }
  .direction { margin: 1mm 0 }
  .direction > * { display: inline-block; text-align: left; vertical-align: middle }
  .direction b { margin-left: 2mm; padding: .5mm 1.5mm; border: 1px solid #000; font-size: 11pt }
  .key { padding: 0; text-align: center }
  .key svg { display: block; width: 80mm; height: 12mm; margin: 1.5mm auto }
  .key div { padding: .8mm; border-top: 1px solid #000; font-size: 7pt }
  .instalments span { display: inline-block }
  .items th, .items td { font-size: 6pt; line-height: 2.6mm }
  .items th { font-size: 5pt; text-transform: uppercase }
  .description { width: 40%; overflow-wrap: anywhere }
  tr:has(.continuation) + tr .continuation { border-top: hidden }
  .additional td { height: 27mm; overflow-wrap: anywhere }
  .test { margin: 1mm 0 0; font-size: 11pt; font-weight: bold; text-align: center }`
