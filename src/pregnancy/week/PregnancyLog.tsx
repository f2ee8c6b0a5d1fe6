import { Fragment, useState } from 'react'
import type { Track } from '~/commons/types'
import { MultiImage } from '~/component'
import { RowsSection } from '~/kit/section/RowsSection'
import { SectionFrame } from '~/kit/section/SectionFrame'
import { type DaySection, type TrackLinks, toDaySectionz, useTrackLinks } from '~/kit/trackList'
import { useNavigation } from '~/navigation'
import type { ProfileParams } from '~/navigation/params'
import { View } from '~/platform/ui'
import { TrackType } from '~/track/TrackType'
import { Sep } from '~/ui/Sep'
import { Body } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { differenceInDays, isSameDay } from '~/util/date'
import { ActivitySummaryItem } from '../shared/ActivitySummaryItem'
import { DateHeading } from '../shared/DateHeading'
import { toBullets } from '../shared/texts'

interface Props {
  /** Newest first. */
  trackz: readonly Track[]
  isCurrentWeek: boolean
  /** Entries are missing on this device. */
  isPartial?: boolean
  nowDt: Date
  profile: ProfileParams
}

const look = { colorKey: 'dayflower', label: 'Pregnancy log' } as const
const names = { tagBase: 'pregnancy_add', testID: 'pregnancyLog' }
const invitation = toBullets('Track health', 'Log symptoms', 'Record medications', 'Add pregnancy notes')

/** The entries of one week by day, or what could be recorded. */
export function PregnancyLog({ isCurrentWeek, isPartial, nowDt, profile, trackz }: Props) {
  const navigation = useNavigation()
  const links = useTrackLinks(profile, { passBeginDtOnSave: true })
  const add = () => navigation.navigate('/pregnancy/activity/select', profile)
  const [newest] = trackz
  if (!newest)
    return (
      <RowsSection
        {...names}
        actions={{ add }}
        section={{ ...look, itemz: [{ empty: true, trailing: isPartial ? 'Loading…' : invitation }] }}
      />
    )
  return (
    <SectionFrame {...look} {...names} onPressAdd={add}>
      {/* the button would hang over the first day's count */}
      <View style={{ paddingTop: 16 }}>
        {isCurrentWeek && differenceInDays(newest.beginDt, nowDt) < 0 && <NothingToday />}
        {toDaySectionz(trackz).map((day, at) => (
          <Fragment key={day.key}>
            {at > 0 && <Sep />}
            <Day day={day} familyKey={profile.familyKey} links={links} nowDt={nowDt} />
          </Fragment>
        ))}
      </View>
    </SectionFrame>
  )
}

interface DayProps {
  day: DaySection<Track>
  familyKey: string
  links: TrackLinks
  nowDt: Date
}

/** Today is always open; other days open on a press. */
function Day({ day: { data, date }, ...row }: DayProps) {
  const [expanded, setExpanded] = useState(false)
  const isToday = isSameDay(date, row.nowDt)
  const fold = { entryCount: data.length, expanded, onToggle: () => setExpanded(!expanded) }
  return (
    <>
      <DateHeading dt={date} fold={isToday ? undefined : fold} nowDt={row.nowDt} />
      {(isToday || expanded) &&
        data.map((track) => (
          <Fragment key={track.key}>
            <Sep />
            <ActivitySummaryItem {...row} track={track} />
          </Fragment>
        ))}
    </>
  )
}

function NothingToday() {
  const ui = useUi()
  const icon = TrackType.byKey.PREGNANCY_APPOINTMENT.getImageProps(ui, { bgStyle: { tintColor: ui.color.softBlue } })
  return (
    <>
      <View style={{ alignItems: 'center', gap: 8, paddingBottom: 20, paddingTop: 4 }}>
        <MultiImage imageProps={icon} style={{ height: 40, width: 40 }} />
        <Body>No entries today.</Body>
      </View>
      <Sep />
    </>
  )
}
