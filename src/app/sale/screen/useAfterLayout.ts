import { type RefObject, useLayoutEffect } from 'react'

/**
 * Acts when the element has been laid out for the next picture, each time the cause changes. Who asks for places and
 * sizes earlier makes the browser lay everything out twice.
 */
export function useAfterLayout<Type extends HTMLElement>(
  element: RefObject<Type | null>,
  cause: unknown,
  act: (element: Type) => void,
) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the cause alone decides
  useLayoutEffect(() => {
    const target = element.current
    if (!target) return
    const observer = new ResizeObserver(() => {
      observer.disconnect()
      act(target)
    })
    observer.observe(target)
    return () => observer.disconnect()
  }, [cause])
}
