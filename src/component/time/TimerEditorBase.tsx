import { Fragment, type ReactNode, useEffect, useRef } from 'react'
import { tagClick } from '~/client/tag'
import { Image, isDescendant, keyboard, Text, type TextInputRef, type TextStyle, View } from '~/platform/ui'
import { image } from '~/static'
import { partitionStyle, type Style, setDisplay } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import { type Ui, useUi } from '~/ui/uiConfig'
import { Button } from '../basic/Button'
import { NumberInput, type NumberStyle } from '../number/NumberInput'
import { largeDigits } from '../number/QuantityEditorVertical'
import { errorText } from '../protocol'
import type { TimerParts } from './timer'

/** What both timers take from the screen. */
export interface TimerLookProps {
  label?: string | undefined
  labelStyle?: Style
  info?: ReactNode
  infoStyle?: Style
  /** Keeps the room of an info line, so that timers side by side stay aligned. */
  infoSpace?: boolean | undefined
  error?: ReactNode
  labelStart?: string | undefined
  labelStop?: string | undefined
  editing?: boolean | undefined
  onEditing?: ((open: boolean) => void) | undefined
  /** The record is complete: no seconds, and no button. */
  completed?: boolean | undefined
  style?: Style
  runningStyle?: Style
  focusStyle?: NumberStyle
  unitLabelStyle?: Style
  buttonStyle?: Style
  maxFontSizeMultiplier?: number | undefined
  accessibilityLabel?: string | undefined
  tagClickEdit?: string | null | undefined
  testID?: string | undefined
  ui?: Ui | undefined
}

interface Props extends TimerLookProps {
  value: readonly string[]
  running: boolean
  /** It has been started or stopped since the screen opened. */
  hasStarted: boolean
  onChange: (parts: TimerParts) => void
  onStartStop: () => void
}

/** The time in large digits, which can be typed over, and a button that starts and stops it. */
export function TimerEditorBase({
  accessibilityLabel,
  buttonStyle,
  completed = false,
  editing = false,
  error,
  focusStyle,
  hasStarted,
  info,
  infoSpace,
  infoStyle,
  label,
  labelStart = 'Start Timer',
  labelStop = 'Stop Timer',
  labelStyle,
  maxFontSizeMultiplier,
  onChange,
  onEditing,
  onStartStop,
  running,
  runningStyle,
  style,
  tagClickEdit,
  testID,
  ui: given,
  unitLabelStyle,
  value,
}: Props) {
  const ui = useUi({ ui: given })
  const { color, fontFamily } = ui
  const { focusChanged, inputs, row } = useFocusWithin({ editing, onEditing })

  const [textStyle, boxStyle] = partitionStyle([style, running && runningStyle], 'text')
  const [outer, inner] = partitionStyle(boxStyle, 'bg', 'border', 'layoutOuter', 'margin', 'size')
  const failed = error && !running ? { color: color.redError } : null
  const digitStyle = [
    largeDigits,
    { color: color.kuviBlueWhite, fontFamily: fontFamily.sansSerifLt, placeholderColor: color.kuviBlueLight },
    textStyle,
    failed,
  ]
  const unitStyle = [{ color: color.kuviBlueWhite, fontFamily: fontFamily.serif, fontSize: 11 }, unitLabelStyle, failed]

  const units = allUnits.slice(-value.length)
  const withSeconds = !completed && (running || hasStarted || !/^0*$/.test(value.at(-1) ?? ''))
  const shown = withSeconds ? value : value.slice(0, -1)
  const name = accessibilityLabel ?? label
  const infoLine = info ?? (infoSpace ? ' ' : null)

  return (
    <View style={[{ backgroundColor: color.whiteSurface }, outer]} testID={testID}>
      <View style={[centred, inner]}>
        <TouchableView accessibilityRole="none" disabled={!editing} focusable={false} onPress={() => onEditing?.(false)} style={centred} ui={ui}>
          {infoLine !== null && (
            <Text style={[{ color: color.kuviBlueWhite, fontFamily: fontFamily.sansSerif, fontSize: 14 }, infoStyle]}>{infoLine}</Text>
          )}
          {label ? (
            <Text
              style={[
                { color: error ? color.redError : color.kuviBlueWhite, fontFamily: fontFamily.serifLt, fontSize: 18, textAlign: 'center' },
                labelStyle,
              ]}
            >
              {label}
            </Text>
          ) : null}
          <View ref={row} style={digitRow}>
            <View style={iconSpace} />
            <Text aria-hidden style={[unitStyle, hidden]}>
              {units[shown.length - 1]?.letter}
            </Text>
            {shown.map((part, index) => {
              const unit = units[index]
              return (
                <Fragment key={unit?.name}>
                  <TouchableView
                    accessibilityRole="none"
                    disabled={running}
                    focusable={false}
                    onPress={() => inputs.current[index]?.focus()}
                    style={group}
                    ui={ui}
                  >
                    <NumberInput
                      accessibilityLabel={[name, unit?.name].filter(Boolean).join(' ')}
                      digits={{ maxFrac: 0, maxWhol: 2, minWhol: value.slice(0, index).every((before) => before === '0') ? 1 : 2 }}
                      editable={!running}
                      focusStyle={[{ color: color.kuviBlueLight, placeholderColor: color.kuviBlueLight50 }, focusStyle]}
                      maxFontSizeMultiplier={maxFontSizeMultiplier}
                      onBlur={focusChanged}
                      onChange={(text) => onChange(value.map((old, at) => (at === index ? text : old)))}
                      onFocus={() => {
                        if (tagClickEdit) tagClick(tagClickEdit)
                        focusChanged()
                      }}
                      ref={(input) => {
                        inputs.current[index] = input
                      }}
                      style={digitStyle}
                      testID={testID && `${testID}!${unit?.name.toLowerCase()}`}
                      ui={ui}
                      value={part}
                    />
                    <Text aria-hidden style={[unitStyle, index < shown.length - 1 && { marginRight: 8 }]}>
                      {unit?.letter}
                    </Text>
                  </TouchableView>
                </Fragment>
              )
            })}
            <TouchableView
              accessibilityLabel={[editing ? 'Done' : 'Edit', name].filter(Boolean).join(' ')}
              disabled={running}
              hitSlop={13}
              onPress={() => (editing ? onEditing?.(false) : inputs.current[0]?.focus())}
              style={[icon, running && hidden]}
              ui={ui}
            >
              <Image source={image('symbol_edit')} style={{ height: 19, tintColor: error ? color.redError : color.kuviBlueWhite, width: 19 }} />
            </TouchableView>
          </View>
        </TouchableView>
        <Button
          accessibilityLabel={running ? labelStop : labelStart}
          accessibilityRole="button"
          disabled={editing}
          label={running ? labelStop : labelStart}
          onPress={onStartStop}
          secondary={!running}
          style={[
            button,
            running
              ? { backgroundColor: color.barnRed, borderColor: color.barnRed, color: ui.std.color.whiteSurface }
              : { backgroundColor: color.whiteSurface, borderColor: color.kuviBlueWhite, color: color.kuviBlueWhite },
            buttonStyle,
            editing && hidden,
            completed && setDisplay(false),
          ]}
          testID={testID && `${testID}!startStop`}
          ui={ui}
        />
        {errorText(error) ? (
          <Text
            style={{ color: color.redError, fontFamily: fontFamily.sansSerif, fontSize: 12, marginTop: 4, textAlign: 'center' }}
            testID={testID && `${testID}!error`}
          >
            {errorText(error)}
          </Text>
        ) : null}
      </View>
    </View>
  )
}

/** The editor is open while any of its fields has the focus; moving between them leaves it open. */
function useFocusWithin({ editing, onEditing }: { editing: boolean; onEditing: TimerLookProps['onEditing'] }) {
  const row = useRef<View>(null)
  const inputs = useRef<(TextInputRef | null)[]>([])
  const report = useRef(onEditing)
  useEffect(() => {
    report.current = onEditing
  }, [onEditing])
  useEffect(() => {
    if (!editing) for (const input of inputs.current) if (input?.isFocused()) input.blur()
  }, [editing])
  // the next field gets the focus only after this one has lost it
  const focusChanged = () => {
    setTimeout(() => {
      const field = keyboard.focusedField()
      if (row.current) report.current?.(field !== null && isDescendant(field.node, row.current))
    }, 0)
  }
  return { focusChanged, inputs, row }
}

const allUnits = [
  { letter: 'H', name: 'Hours' },
  { letter: 'M', name: 'Minutes' },
  { letter: 'S', name: 'Seconds' },
]

const centred = { alignItems: 'center' } as const
const hidden = { opacity: 0 } as const
const digitRow = { alignItems: 'baseline', flexDirection: 'row', justifyContent: 'center' } satisfies TextStyle
const group = { alignItems: 'baseline', flexDirection: 'row' } as const
const icon = { alignSelf: 'center', marginLeft: 8 } as const
// as wide as the icon at the other end, so that the digits stand in the middle
const iconSpace = { width: 27 } as const
const button = { borderRadius: 22, borderWidth: 1 } as const
