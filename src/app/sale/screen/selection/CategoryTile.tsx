/*
 * Draws one category as a coloured tile that opens it, by a short or a long press alike. Being
 * memoized, it is not drawn again with its list while its category record and the icon setting
 * stay the same.
 */
import { type CSSProperties, memo } from 'react'
import { Pictogram } from '@/core/kit/Icon'
import { LongClick } from '@/core/kit/LongClick'
import { useAppDispatch } from '@/core/store'
import { isDarkColor } from '@/helper/Function/colors'
import { selectCategory } from '@/sale/engine/list/categories'
import type { CategoryRecord } from '@/type/database'
import { getCategoryIcon } from './getCategoryIcon'

interface CategoryTileProps {
  category: CategoryRecord
  hasIcon: boolean
}

export const CategoryTile = memo(function CategoryTile({ category, hasIcon }: CategoryTileProps) {
  const dispatch = useAppDispatch()
  // Without a colour the tile sets no --tile and gets no light class, which only a colour that is
  // not dark brings.
  const { name, color } = category
  const open = () => dispatch(selectCategory(category))
  return (
    <LongClick
      role="button"
      className={`CategoryTile ${color && !isDarkColor(color) ? 'light' : ''}`}
      style={{ '--tile': color || undefined } as CSSProperties}
      onClick={open}
      // A slow finger means the same.
      onLongClick={open}
    >
      {hasIcon && <Pictogram icon={getCategoryIcon(name)} />}
      <span>{name}</span>
    </LongClick>
  )
})
