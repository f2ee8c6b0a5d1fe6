/*
 * Plays a video according to the document's settings, the overrides set from outside and whether
 * its screen is focused and the app active. An override beats the document's setting, but an
 * unfocused screen or inactive app pauses in any case, and playback resumes afterwards if nothing
 * else pauses it. The overrides are reached through a controller in the page's registry, which
 * needs an id.
 */
import { useIsFocused } from '@react-navigation/native'
import { createContext, use, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { platform } from '~/platform'
import { Video, type VideoProps, type VideoRef } from '~/platform/ui/Video'
import type { VideoController } from '../action/ActionRunner'
import { register } from './register'

export const VideoRegistryContext = createContext<Map<string, VideoController> | null>(null)

/** A video that plays only while it can be seen, and that a page's actions reach by its id. */
export function SmartVideo({ id, muted = false, paused = false, ...props }: VideoProps & { id: string | undefined }) {
  const registry = use(VideoRegistryContext)
  const player = useRef<VideoRef>(null)
  // Undefined means that nobody has decided yet and the document's value holds.
  const [pausedOverride, setPaused] = useState<boolean>()
  const [mutedOverride, setMuted] = useState<boolean>()
  const isFocused = useIsFocused()
  const isActive = useSyncExternalStore(onAppState, () => platform.host.appState() === 'active')

  useEffect(() => {
    if (!registry || !id) return
    // Returning the remover makes it the effect's cleanup.
    return register(registry, id, {
      resume: () => setPaused(false),
      pause: () => setPaused(true),
      // Starts from what holds now: with "paused" true in the document and no override, the first
      // toggle gives false. This reads the props, so the effect must run again when they change.
      togglePlay: () => setPaused((override) => !(override ?? paused)),
      setMuted,
      toggleMuted: () => setMuted((override) => !(override ?? muted)),
      seek: (time, tolerance) => player.current?.seek(time, tolerance),
      presentFullscreenPlayer: () => player.current?.presentFullscreenPlayer(),
      dismissFullscreenPlayer: () => player.current?.dismissFullscreenPlayer(),
    })
  }, [id, muted, paused, registry])

  return (
    <Video
      {...props}
      muted={mutedOverride ?? muted}
      onFullscreenPlayerWillDismiss={() => {
        // The override keeps the video paused in later renders, while the call below doesn't wait
        // for one.
        setPaused(true)
        player.current?.pause()
      }}
      // or the next "resume" would change nothing
      onPlayRefused={() => setPaused(true)}
      paused={(pausedOverride ?? paused) || !isFocused || !isActive}
      ref={player}
    />
  )
}

/**
 * Kept outside the component, because a new function at each render would make React subscribe
 * again each time.
 */
const onAppState = (listener: () => void) => platform.host.onAppState(listener)
