import { type RefObject, useEffect, useRef, useState } from 'react'
import { getScrollBehavior } from '@/helper/Function/screen'
import type { CatalogCategory } from './loadCatalogCategories'

/** Only the top of the list counts as what the guest is looking at. */
const READING_ZONE = '0px 0px -70% 0px'

interface RailProps {
  categories: readonly CatalogCategory[]
  list: RefObject<HTMLElement | null>
}

/** The categories beside the list; the marked one follows the list as it scrolls. */
export function CatalogCategoryRail({ categories, list }: RailProps) {
  const [activeId, setActiveId] = useState<string>()
  const rail = useRef<HTMLElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: other categories have other headings
  useEffect(() => {
    const root = list.current
    if (!root) return
    const headings = [...root.querySelectorAll('h2')]
    // Each report tells only what changed.
    const inZone = new Set<Element>()
    const observer = new IntersectionObserver(
      reports => {
        for (const { target, isIntersecting } of reports) inZone[isIntersecting ? 'add' : 'delete'](target)
        const topmost = headings.find(heading => inZone.has(heading))
        if (topmost) setActiveId(topmost.dataset.category)
      },
      // A heading that only touches the list's edge has left it.
      { root, rootMargin: READING_ZONE, threshold: 0.01 },
    )
    for (const heading of headings) observer.observe(heading)
    return () => observer.disconnect()
  }, [list, categories])

  const active = categories.find(({ idcategory }) => idcategory === activeId) ?? categories[0]
  // biome-ignore lint/correctness/useExhaustiveDependencies: the marked category stays in view
  useEffect(() => {
    rail.current?.querySelector('[aria-current=true]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [active])

  const open = (idcategory: string, index: number) => {
    setActiveId(idcategory)
    // The heading is pinned while its products scroll: its section knows where it begins.
    const section = list.current?.querySelectorAll('section')[index]
    list.current?.scrollTo({ top: section?.offsetTop, behavior: getScrollBehavior() })
  }
  return (
    <nav ref={rail} className="CatalogCategoryRail">
      {categories.map(({ idcategory, name }, index) => (
        <button
          key={idcategory}
          type="button"
          aria-current={idcategory === active?.idcategory}
          onClick={() => open(idcategory, index)}
        >
          {name}
        </button>
      ))}
    </nav>
  )
}
