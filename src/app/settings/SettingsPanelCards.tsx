/*
 * Draws one settings panel as its cards, each with rows of fields.
 */
import { Fragment, memo } from 'react'
import { Card } from '@/core/kit/Card'
import { Divider } from '@/core/kit/Divider'
import { Row } from '@/core/kit/Row'
import { SettingsControl } from '@/settings/field/SettingsControl'
import type { ShownPanel } from './describeSettings'

interface SettingsPanelCardsProps {
  panel: ShownPanel
  hasDividers: boolean
}

/**
 * Memoised, so a panel is drawn again only when its object or the divider flag changes. The menu
 * finds the wrapper by its data-panel, and tabIndex -1 lets it take the focus there without
 * becoming a tab stop.
 */
export const SettingsPanelCards = memo(function SettingsPanelCards({ panel, hasDividers }: SettingsPanelCardsProps) {
  return (
    <div className="SettingsPanelCards" data-panel={panel.key} tabIndex={-1}>
      {panel.cards.map(card => (
        <Card key={card.place} title={card.title}>
          {card.groups.map((group, index) => (
            <Fragment key={group.place}>
              {hasDividers && index > 0 && <Divider />}
              <Row>
                {group.fields.map(shown => (
                  <SettingsControl key={shown.place} {...shown} />
                ))}
              </Row>
            </Fragment>
          ))}
        </Card>
      ))}
    </div>
  )
})
