import type { ReminderTypeKey } from '~/commons/reminder/types'
import { KeyboardScreen, Rows } from '~/kit/sheet'
import type { ReminderTypeItem } from '~/model/reminder/type'
import { Image } from '~/platform/ui'
import { image } from '~/static'
import { useUi } from '~/ui/uiConfig'
import { KindRow } from '../KindRow'

interface Props {
  allowed: readonly ReminderTypeItem[]
  /** The editor's own kind, which is offered in any case. */
  current: ReminderTypeItem
  value: ReminderTypeKey | undefined
  onChange(key: ReminderTypeKey): void
}

/** The page on which a new reminder becomes one of another kind. */
export function RecurringReminderTypeEditorScreen({ allowed, current, onChange, value }: Props) {
  const ui = useUi()
  return (
    <KeyboardScreen safeAreaInset={belowHeader}>
      <Rows>
        {(allowed.includes(current) ? allowed : [...allowed, current]).map(({ desc, getImageProps, key, label }) => (
          <KindRow
            accessibilityRole="radio"
            accessibilityState={{ checked: key === value }}
            detail={desc}
            imageProps={getImageProps(ui)}
            key={key}
            label={label}
            onPress={() => onChange(key)}
            tagClick={`add_${key}_reminders`}
          >
            <Image
              source={key === value ? image('buttonicon_added') : image('buttonicon_circle_add')}
              style={{ height: 28, tintColor: key === value ? ui.color.kuviBlueWhite : ui.color.grayMedium, width: 28 }}
            />
          </KindRow>
        ))}
      </Rows>
    </KeyboardScreen>
  )
}

const belowHeader = { top: 'skip' } as const
