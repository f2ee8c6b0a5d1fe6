/*
 * Draws one appointment as a card, from its time and type down to the button that opens the
 * editor. Note and photo are left out when empty, the note together with its separator, while time
 * and type keep their rows. Photo and button hand the whole track to the handlers of
 * useTrackLinks, which are bound to the profile.
 */
import type { Track } from '~/commons/types'
import { Photo } from '~/kit/detail'
import { ButtonRow } from '~/kit/section/ButtonRow'
import { SectionFrame } from '~/kit/section/SectionFrame'
import { useTrackLinks } from '~/kit/trackList'
import type { ProfileParams } from '~/navigation/params'
import { View } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import { Body, Title } from '~/ui/text'
import { uiStyle } from '~/ui/uiConfig'
import { birthDate as fullDate } from '~/util/format'
import { toClockTime } from '../shared/texts'

/**
 * Shared with the add button and the empty state of the screen, so that they match the cards. It
 * is spread first in SectionFrame, so a prop written after it wins. The tagBase also ends the tag
 * of the edit button, giving activity_edit_pregnancy_appointment.
 */
export const appointmentCard = { colorKey: 'softGreen', hideButton: true, tagBase: 'pregnancy_appointment' } as const

/** One appointment with all that is noted for it. */
export function VisitSummarySection({ profile, track }: { profile: ProfileParams; track: Track }) {
  const { openEditor, openPhoto } = useTrackLinks(profile)
  const { apptType, beginDt, note, photo } = track
  return (
    <SectionFrame {...appointmentCard} label={fullDate(beginDt)} testID="appointment">
      <Fact label="Time" value={toClockTime(beginDt)} />
      <Sep />
      <Fact label="Type" value={apptType} />
      {note ? (
        <>
          <Sep />
          <View style={[padded, { gap: 6 }]}>
            <Title>Questions & notes</Title>
            <Body lineHeight={22}>{note}</Body>
          </View>
        </>
      ) : null}
      {photo && (
        <Photo.Fit
          accessibilityRole="button"
          familyKey={profile.familyKey}
          frameless
          onPress={() => openPhoto(track)}
          photo={photo}
          style={photoStyle}
          tagClick="photo_PREGNANCY_APPOINTMENT"
        />
      )}
      <Sep />
      <ButtonRow
        label="Edit appointment"
        onPress={() => openEditor(track)}
        tagClick={`activity_edit_${appointmentCard.tagBase}`}
        textStyle={uiStyle.actionText}
      />
    </SectionFrame>
  )
}

/**
 * Without a value the label stands alone in its row. `minWidth: 0` lets a long value shrink to the
 * room left and wrap, where it would otherwise push past the edge.
 */
function Fact({ label, value }: { label: string; value: string | undefined }) {
  return (
    <View style={[padded, { alignItems: 'baseline', flexDirection: 'row', gap: 16 }]}>
      <Title>{label}</Title>
      <Body style={{ flex: 1, minWidth: 0, textAlign: 'right' }}>{value}</Body>
    </View>
  )
}

const padded = { paddingHorizontal: 16, paddingVertical: 14 } as const
const photoStyle = { alignSelf: 'center', marginBottom: 16, maxHeight: 200 } as const
