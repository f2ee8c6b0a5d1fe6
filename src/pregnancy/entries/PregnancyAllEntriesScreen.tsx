/*
 * Turns the locally stored filter into a query for track history and shows the result under a
 * title bar. The stored value passes through readFilter once, and that one result drives the
 * query, the number on the filter button and the wording of the empty message. Loaded waits for
 * both the config and the entries, while the title bar stands outside it and doesn't depend on
 * them.
 */
import type { Track } from '~/commons/types'
import { Loaded, useLocalPregnancyConfig, useTrackHistoryByType } from '~/component/model'
import { NoRows, TrackList, useTrackLinks } from '~/kit/trackList'
import { trackTypeKeyz } from '~/model/familyModel/read/pregnancyWeek'
import type { ScreenProps } from '~/navigation'
import type { ProfileParams } from '~/navigation/params'
import { useNow, View } from '~/platform/ui'
import { TrackType } from '~/track/TrackType'
import { Screen, StatusBar } from '~/ui/Screen'
import { Sep } from '~/ui/Sep'
import { useUi } from '~/ui/uiConfig'
import { ActivitySummaryItem } from '../shared/ActivitySummaryItem'
import { DateHeading } from '../shared/DateHeading'
import { readFilter } from './allEntriesFilter'
import { TitleBar } from './TitleBar'

/** The whole log of a pregnancy, newest first. */
export function PregnancyAllEntriesScreen({ navigation, route }: ScreenProps<'/pregnancy/all-entries'>) {
  const config = useLocalPregnancyConfig()
  // While there is no stored config, this is an empty list, so the query below starts out with all
  // types.
  const chosen = readFilter(config.localPregnancyConfig?.allEntriesFilter)
  // An empty choice means no filter, so the full list of types is passed in its place. The key
  // comes after the spread so that it wins over one of the same name in the route params.
  const entries = useTrackHistoryByType({ ...route.params, trackTypeKey: chosen.length ? chosen : trackTypeKeyz })
  return (
    <Screen safeAreaInset={{ top: 'skip' }} scroll={false} statusBar={<StatusBar />}>
      <TitleBar filterCount={chosen.length} navigation={navigation} />
      <Loaded of={[config, entries]}>
        {({ trackHistoryByType: trackz }) =>
          trackz.length ? (
            <Entries profile={route.params} trackz={trackz} />
          ) : (
            <NoEntries isFiltered={chosen.length > 0} />
          )
        }
      </Loaded>
    </Screen>
  )
}

function Entries({ profile, trackz }: { profile: ProfileParams; trackz: readonly Track[] }) {
  const { color } = useUi()
  // One reading of the time serves the list, its rows and its headings, so they can't disagree
  // about the date.
  const row = { familyKey: profile.familyKey, nowDt: useNow() }
  const links = useTrackLinks(profile)
  // A row hides its icon when the row above it in the same section has the same type: mood, mood,
  // note gives shown, hidden, shown. At index 0 there is no row above, the comparison is with
  // undefined, and the icon stays.
  return (
    <TrackList
      {...row}
      renderItem={({ index, item, section }) => (
        <ActivitySummaryItem
          {...row}
          hideIcon={section.data[index - 1]?.trackTypeKey === item.trackTypeKey}
          links={links}
          track={item}
        />
      )}
      renderSectionHeader={({ section }) => (
        <View style={{ backgroundColor: color.warmNeutral }}>
          <DateHeading dt={section.date} nowDt={row.nowDt} />
          <Sep />
        </View>
      )}
      trackz={trackz}
    />
  )
}

const NoEntries = ({ isFiltered }: { isFiltered: boolean }) => (
  <NoRows
    getImageProps={TrackType.byKey.PREGNANCY_NOTE.getImageProps}
    label={`You don't have any saved entries${isFiltered ? ' with these filters applied' : ''}.`}
    loaded
  />
)
