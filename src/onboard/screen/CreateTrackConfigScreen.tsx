/*
 * Lets the user choose which activities to record, once for the baby and once for the parent. Both
 * screens load the config of a family, pass its current choice to the shared TrackConfig and get
 * the edited choice back through onNext. They differ in whose family they read and in how they
 * store: the baby's choice goes to the family as a whole, the parent's to a single child key.
 */
import { type ReactNode, useState } from 'react'
import { Button } from '~/component'
import { useFamilySelfKey, useFamilyUserConfig } from '~/component/model'
import { TrackConfigEditor, type TrackConfigEditorProps } from '~/kit/trackConfig/TrackConfigEditor'
import { TrackTypeConfig, type TrackTypePairs } from '~/model/userConfigTrack'
import { useOnboarding } from '~/onboard/postAuth'
import { useLogOutOnBack } from '~/router/logOut'
import { ColumnHeader, ColumnScreen, screenMargin } from '../kit'

/** What to record about the baby. */
export function CreateTrackConfigScreen() {
  useLogOutOnBack()
  const { finishCreateTracking, params } = useOnboarding()
  const { familyUserConfig, onUpdateTrackTypeConfig_familyUserConfig: save } = useFamilyUserConfig({
    familyKey: params.familyKey,
  })
  return (
    <TrackConfig
      info="Not sure? You can always turn activities on and off based on your tracking needs."
      initial={familyUserConfig?.trackTypeConfig}
      onNext={(chosen) => {
        // Neither call is awaited, so the next question doesn't wait for the write. The write is
        // started first.
        void save(chosen)
        void finishCreateTracking()
      }}
      tagBase="createTracking"
      title="What baby activities do you want to track?"
    />
  )
}

/** What the parent records about themselves: a choice that lives with their own profile, in their own family. */
export function CreateSelfTrackConfigScreen() {
  useLogOutOnBack()
  const { finishCreateSelfTracking, params } = useOnboarding()
  // The parent's own family, not params.familyKey as in the screen above; reading and writing must
  // use the same one.
  const { familySelfKey } = useFamilySelfKey()
  const { familyUserConfig, updateChildTrackTypeConfig_familyUserConfig: save } = useFamilyUserConfig({
    familyKey: familySelfKey,
  })
  return (
    <TrackConfig
      childTypeKey="PARENT"
      info="Postpartum health tracking is only visible to you. Activities can always be turned on and off based on your tracking needs."
      initial={familyUserConfig?.trackTypeConfig}
      onNext={(chosen) => {
        // The parent's profile is addressed by a child key here. Without one nothing is stored,
        // but the step still finishes.
        if (params.childKey) void save(chosen, params.childKey)
        void finishCreateSelfTracking()
      }}
      tagBase="createSelfTracking"
      title="What do you want to track?"
    />
  )
}

interface Props extends Pick<TrackConfigEditorProps, 'childTypeKey' | 'tagBase'> {
  title: string
  info: ReactNode
  initial: TrackTypePairs | undefined
  /**
   * Gets the whole choice, also when the user pressed "Next" without changing anything.
   */
  onNext: (chosen: TrackTypePairs) => void
}

/**
 * The initial choice is read on the first render only. If the config isn't there by then, the
 * editor starts from the defaults, and a config that arrives later doesn't replace them.
 */
function TrackConfig({ childTypeKey, info, initial, onNext, tagBase, title }: Props) {
  // as it stood when the screen came: nothing may change under the user's finger
  const [chosen, setChosen] = useState(() => initial ?? TrackTypeConfig.withDefault([]))
  return (
    <ColumnScreen>
      <ColumnHeader info={info} title={title} />
      <TrackConfigEditor
        childTypeKey={childTypeKey}
        onChange={setChosen}
        style={{ marginHorizontal: -screenMargin }}
        tagBase={tagBase}
        value={chosen}
      />
      <Button
        label="Next"
        onPress={() => onNext(chosen)}
        style={{ marginTop: 24 }}
        tagClick={`save_${tagBase}`}
        testID="next"
      />
    </ColumnScreen>
  )
}
