import { useSyncExternalStore } from 'react'
import { isVerticalScreen } from '@/helper/Function/screen'

/** Whether the window is taller than wide, now and after it was turned. */
export function useVerticalScreen(): boolean {
  return useSyncExternalStore(listenToResize, isVerticalScreen)
}

function listenToResize(hear: () => void): () => void {
  window.addEventListener('resize', hear)
  return () => window.removeEventListener('resize', hear)
}
