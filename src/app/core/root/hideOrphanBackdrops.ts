/** A dimming layer that outlived its dialog would keep the operator from the screen. */
export function hideOrphanBackdrops() {
  if (document.querySelector('[role="dialog"]')) return
  for (const backdrop of document.querySelectorAll<HTMLElement>('.modal-backdrop')) backdrop.style.display = 'none'
}
