import { type RefObject, useEffect, useRef, useState } from 'react'
import { Card } from '@/core/kit/Card'
import { Icon } from '@/core/kit/Icon'
import { TextField } from '@/core/kit/TextField'
import type { KeyboardField } from '@/core/slices/HelperKeyboard'
import { getScrollBehavior } from '@/helper/Function/screen'
import type { ShownPanel } from './describeSettings'

interface SettingsMenuProps {
  panels: readonly ShownPanel[]
  search: string
  onSearch: (text: string) => void
  /** Holds the panels' wrappers. */
  content: RefObject<HTMLElement | null>
}

/** The search, and an entry for each panel on the page. The entry of the panel in view is marked. */
export function SettingsMenu({ panels, search, onSearch, content }: SettingsMenuProps) {
  const [chosenKey, setChosenKey] = useState<string | null>(null)
  const activeKey = (panels.find(panel => panel.key === chosenKey) ?? panels[0])?.key ?? null
  if (activeKey !== chosenKey) setChosenKey(activeKey)
  useScrollSpy(content, setChosenKey)

  const list = useRef<HTMLElement>(null)
  useEffect(() => {
    const entry = list.current?.querySelector<HTMLElement>(`[data-key="${activeKey}"]`)
    if (list.current && entry) keepInView(list.current, entry)
  }, [activeKey])

  const goTo = (key: string) => {
    setChosenKey(key)
    const wrapper = content.current?.querySelector<HTMLElement>(`[data-panel="${key}"]`)
    // The next Tab goes to the panel's first field.
    wrapper?.focus({ preventScroll: true })
    wrapper?.scrollIntoView({ behavior: getScrollBehavior(), block: 'start' })
  }
  const field = useRef<KeyboardField>(null)
  const clear = () => {
    onSearch('')
    // The button is gone, and the next text belongs here.
    field.current?.focus()
  }
  const clearButton = (
    <button type="button" className="field-button" title="Limpar a pesquisa" onClick={clear}>
      <Icon name="times" />
    </button>
  )
  return (
    <Card className="SettingsMenu">
      <TextField
        value={search}
        onChange={onSearch}
        placeholder="Pesquisar ajuste..."
        icon="magnifying-glass"
        autoFocus
        waitsForTouch
        inputRef={field}
        after={search !== '' && clearButton}
      />
      <nav ref={list}>
        {panels.map(({ key, icon, title }) => (
          <button
            key={key}
            type="button"
            className="menu-entry"
            data-key={key}
            aria-current={key === activeKey}
            onClick={() => goTo(key)}
          >
            <Icon name={icon} />
            <span>{title}</span>
          </button>
        ))}
      </nav>
    </Card>
  )
}

/** Scrolls the list alone: `scrollIntoView` would stop the page on its way to a panel. */
function keepInView(list: HTMLElement, { offsetTop, offsetHeight }: HTMLElement): void {
  list.scrollTop = Math.min(offsetTop, Math.max(list.scrollTop, offsetTop + offsetHeight - list.clientHeight))
}

/** Tells, once a frame while the page scrolls, which panel has its centre nearest to the window's middle. */
function useScrollSpy(content: RefObject<HTMLElement | null>, onPanel: (key: string | null) => void): void {
  useEffect(() => {
    let frame = 0
    const look = () => {
      frame = 0
      const wrappers = [...(content.current?.querySelectorAll<HTMLElement>('[data-panel]') ?? [])]
      const distances = wrappers.map(wrapper => {
        const { top, height } = wrapper.getBoundingClientRect()
        return Math.abs(top + height / 2 - window.innerHeight / 2)
      })
      onPanel(wrappers[distances.indexOf(Math.min(...distances))]?.dataset.panel ?? null)
    }
    const onScroll = ({ target }: Event) => {
      if (target instanceof Node && target.contains(content.current)) frame ||= requestAnimationFrame(look)
    }
    // Scroll events do not bubble.
    window.addEventListener('scroll', onScroll, { capture: true })
    return () => {
      window.removeEventListener('scroll', onScroll, { capture: true })
      cancelAnimationFrame(frame)
    }
  }, [content, onPanel])
}
