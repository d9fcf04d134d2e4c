/** A box of the form. Its width is in per cent of the sheet; an amount stands at the right. Content is markup. */
export type Field = readonly [label: string, content: string, width: number, kind?: 'amount']

/** One row of boxes. */
export function renderFields(...fields: Field[]): string {
  const cells = fields.map(
    ([label, content, width, kind = '']) =>
      `<td width="${width}%"><small>${label}</small><div class="${kind}">${content || '&nbsp;'}</div></td>`,
  )
  return `<table><tr>${cells.join('')}</tr></table>`
}
