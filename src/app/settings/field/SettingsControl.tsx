/*
 * Turns a described field into the matching control and sends what the operator enters back as a
 * thunk. The kind of the field picks the control, and the handlers pass the field itself along, so
 * that its own rules for storing are applied. The memo comparison decides whether a field is drawn
 * again, so whatever a control shows has to arrive through its props or be read from the store by
 * a child, as the number table's cells do.
 */
import { memo } from 'react'
import { shallowEqual } from 'react-redux'
import { Alert } from '@/core/kit/Alert'
import { Button } from '@/core/kit/Button'
import { CheckField } from '@/core/kit/CheckField'
import { Icon } from '@/core/kit/Icon'
import { NumberField } from '@/core/kit/NumberField'
import { SelectField } from '@/core/kit/SelectField'
import { SliderField } from '@/core/kit/SliderField'
import { Text } from '@/core/kit/Text'
import { TextField } from '@/core/kit/TextField'
import { useAppDispatch } from '@/core/store'
import { changeCheck, changeField, changeNumber } from './changeField'
import type { ShownField } from './describeField'
import { NumberTableField } from './NumberTableField'
import { SecretField } from './SecretField'

/** Draws one field of any kind. Of the many on the page only those that changed are drawn again. */
export const SettingsControl = memo(Control, looksTheSame)

/**
 * The description builds a new options array each time, and a shallow comparison would see a
 * change in it even when it is empty. The options are therefore compared by content. All other
 * props are compared by identity, including the field object, so a field built anew on each
 * drawing would defeat the memo.
 */
function looksTheSame({ options, ...before }: ShownField, { options: nextOptions, ...next }: ShownField): boolean {
  return shallowEqual(before, next) && JSON.stringify(options) === JSON.stringify(nextOptions)
}

function Control({ field, label, note, value, options, isEnabled, isBusy }: ShownField) {
  const dispatch = useAppDispatch()
  const className = `is-${field.kind} ${field.isWide ? 'wide' : ''}`
  // A busy field is locked even where its own condition would enable it.
  const disabled = !isEnabled || isBusy
  const frame = { label, note, className, disabled }
  // The number and text inputs take no boolean. A checkbox reads the raw value instead.
  const entry = typeof value === 'boolean' ? null : value

  switch (field.kind) {
    case 'check':
      return (
        <CheckField
          {...frame}
          note={isBusy ? <Icon name="spinner" spin /> : note}
          checked={value === true}
          onChange={isTicked => dispatch(changeCheck(field, isTicked))}
        />
      )
    case 'select':
      return (
        <SelectField
          {...frame}
          {...{ value, options }}
          loading={isBusy}
          onChange={chosen => dispatch(changeField(field, chosen))}
        />
      )
    case 'number': {
      const { min, max, whole, placeholder } = field
      return (
        <NumberField
          {...frame}
          {...{ min, max, whole, placeholder }}
          value={entry}
          onChange={typed => dispatch(changeNumber(field, typed))}
        />
      )
    }
    // Both inputs take the same props, so a secret differs from plain text just in the component
    // chosen here.
    case 'text': {
      const Input = field.secret ? SecretField : TextField
      return <Input {...frame} value={entry} onChange={typed => dispatch(changeField(field, typed))} />
    }
    case 'slider': {
      const { min, max, step } = field
      // On release only: a zoom that followed the slider would move it away under the finger.
      return (
        <SliderField
          {...frame}
          {...{ min, max, step }}
          value={Number(value)}
          format={percent => `${percent}%`}
          onRelease={percent => dispatch(changeField(field, percent))}
        />
      )
    }
    // For a button the value is its caption. A missing or empty one draws no text before the
    // button.
    case 'button':
      return (
        <div className={`field ${className}`}>
          {value && <Text>{value}</Text>}
          <Button
            text={label}
            icon={field.icon}
            color="light"
            size="sm"
            disabled={disabled}
            loading={isBusy}
            onClick={() => dispatch(field.press())}
          />
        </div>
      )
    case 'alert': {
      const { color, title, icon, iconAfter } = field
      return <Alert {...{ color, title, icon, iconAfter, className }}>{label}</Alert>
    }
    case 'table':
      return <NumberTableField table={field} label={label} />
    default:
      return (
        <Text as="div" className={className}>
          {label}
        </Text>
      )
  }
}
