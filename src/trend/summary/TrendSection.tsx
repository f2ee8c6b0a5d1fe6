import { Fragment, memo } from 'react'
import { View } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import { Heading } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import type { TrendTypeItem } from '../sum/TrendTypeItem'
import { type TrendRowProps, TrendSummaryItem } from './TrendSummaryItem'

interface Props extends TrendRowProps {
  label?: string
  typez: readonly TrendTypeItem[]
}

/** The trends of one group, between lines. */
export const TrendSection = memo(function TrendSection({ label, typez, ...row }: Props) {
  const { color } = useUi()
  return (
    <View>
      {label && (
        <Heading
          accessibilityRole="header"
          aria-level={2}
          maxFontSizeMultiplier={1.25}
          numberOfLines={1}
          style={heading}
        >
          {label}
        </Heading>
      )}
      <View style={{ backgroundColor: color.whiteSurface }}>
        <Sep />
        {typez.map((type) => (
          <Fragment key={type.key}>
            <TrendSummaryItem {...row} type={type} />
            <Sep />
          </Fragment>
        ))}
      </View>
    </View>
  )
})

const heading = { paddingBottom: 8, paddingHorizontal: 16 } as const
