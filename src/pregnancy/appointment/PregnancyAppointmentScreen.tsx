/*
 * Draws the appointments of one pregnancy as cards, with a control that switches between upcoming
 * and past. The profile comes down from ShownPregnancy and selects the entries to load. One time
 * from useNow goes to the tab, to the choice of a segment and to the filter of the list, so the
 * three can't disagree about today.
 */
import { useState } from 'react'
import { Segmented } from '~/component'
import { Loaded, useTrackHistoryByType } from '~/component/model'
import { AddButton, SectionFrame } from '~/kit/section/SectionFrame'
import type { ScreenProps } from '~/navigation'
import type { ProfileParams } from '~/navigation/params'
import { useNow, View } from '~/platform/ui'
import { Title } from '~/ui/text'
import { PregnancyTab } from '../shared/PregnancyTab'
import { ShownPregnancy } from '../shared/ShownPregnancy'
import { toBullets } from '../shared/texts'
import { useSavedBeginDt } from '../shared/useSavedBeginDt'
import { inSegment, type Segment, segmentOf } from './segments'
import { appointmentCard, VisitSummarySection } from './VisitSummarySection'

type Props = ScreenProps<'/pregnancy/appointment'>

/** The second tab of a pregnancy: a card for each appointment. */
export function PregnancyAppointmentScreen(props: Props) {
  return <ShownPregnancy>{(profile) => <Appointments {...props} profile={profile} />}</ShownPregnancy>
}
PregnancyAppointmentScreen.navigationOptions = { headerShown: false, title: 'Appointments' }

/**
 * The values go straight into setSegment, so they must be those of Segment; `as const` keeps them
 * from widening to string.
 */
const segments = [
  { label: 'Upcoming', value: 'upcoming' },
  { label: 'Past', value: 'past' },
] as const

function Appointments({ profile, ...screen }: Props & { profile: ProfileParams }) {
  const nowDt = useNow()
  const [segment, setSegment] = useState<Segment>('upcoming')
  // The date handed over chooses the segment: with one of yesterday the list turns to the past,
  // with one of later today it stays at upcoming.
  useSavedBeginDt(screen, (beginDt) => setSegment(segmentOf(beginDt, nowDt)))
  const appointments = useTrackHistoryByType({ ...profile, trackTypeKey: 'PREGNANCY_APPOINTMENT' })
  const add = () => screen.navigation.navigate('/pregnancy/appointment/edit', profile)
  return (
    <PregnancyTab
      nowDt={nowDt}
      overlay={<AddButton onPress={add} style={floating} tagBase={appointmentCard.tagBase} />}
      profile={profile}
      shortcutGroupKeyz={['PREGNANCY_APPOINTMENT']}
    >
      <View style={list}>
        <Segmented accessibilityLabel="Appointments" data={segments} onChange={setSegment} value={segment} />
        <Loaded of={[appointments]}>
          {({ trackHistoryByType }) => {
            // Worked out again at each drawing, so a card changes segment as nowDt reaches the
            // next day, without a new load. On the 10th, upcoming shows the 12th before the 20th,
            // and past shows the 8th before the 3rd.
            const shown = inSegment(trackHistoryByType, segment, nowDt)
            // Also reached when only the other segment has cards.
            if (shown.length === 0) return <NoAppointments />
            return shown.map((track) => <VisitSummarySection key={track.key} profile={profile} track={track} />)
          }}
        </Loaded>
      </View>
    </PregnancyTab>
  )
}

function NoAppointments() {
  return (
    <SectionFrame {...appointmentCard} label="Appointments">
      <Title lineHeight={24} style={{ paddingHorizontal: 16, paddingVertical: 24 }}>
        {toBullets(
          'Save all your appointments',
          'Prepare questions beforehand',
          'Record results and doctor’s notes',
          'Keep track of follow up actions',
        )}
      </Title>
    </SectionFrame>
  )
}

/**
 * Goes with the bottom padding of the list: a button placed higher needs more room there.
 */
const floating = { alignSelf: 'center', bottom: 20 } as const
/** Its end scrolls clear of the button. */
const list = { gap: 16, paddingBottom: 72, paddingHorizontal: 16 } as const
