// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { buildDefaultSettings } from './registerTerminal'

test.for([
  { window: [1000, 800], screen: [1366, 768], zoom: 0.9 },
  { window: [1000, 800], screen: [1920, 1080], zoom: 1 },
  { window: [1024, 768], screen: [1024, 768], zoom: 0.75 },
])(
  'a new terminal is drawn for its screen of $screen: $zoom',
  ({ window: [innerWidth, innerHeight], screen, zoom }) => {
    vi.stubGlobal('innerWidth', innerWidth)
    vi.stubGlobal('innerHeight', innerHeight)
    vi.stubGlobal('screen', { width: screen[0], height: screen[1] })
    expect(buildDefaultSettings('7').general).toMatchObject({ applicationZoom: zoom, fullScreen: true })
  },
)
