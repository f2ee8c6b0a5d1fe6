import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef } from 'react'
import { View, type ViewProps } from 'react-native'

export interface VideoRef {
  pause(): void
  /** To that second; with a tolerance (ms), to wherever near it is quickest. */
  seek(time: number, tolerance?: number): void
  presentFullscreenPlayer(): void
  dismissFullscreenPlayer(): void
}

export interface VideoProps extends ViewProps {
  source: { uri: string }
  paused?: boolean
  muted?: boolean
  repeat?: boolean
  controls?: boolean
  /** The address of the picture that shows until it plays. */
  poster?: string
  resizeMode?: 'contain' | 'cover' | 'stretch'
  onFullscreenPlayerWillDismiss?: () => void
  /** Browsers play sound only after a press. */
  onPlayRefused?: () => void
  ref?: Ref<VideoRef>
}

/** An iPhone shows only videos on the full screen, in a way of its own. */
type Player = HTMLVideoElement & { webkitEnterFullscreen?(): void; webkitExitFullscreen?(): void }

/** A video player. Not among the toolkit's exports, which are all part of the first download. */
export function Video({
  controls,
  muted,
  onFullscreenPlayerWillDismiss,
  onPlayRefused,
  paused,
  poster,
  ref,
  repeat,
  resizeMode,
  source: { uri },
  ...props
}: VideoProps) {
  const player = useRef<Player>(null)
  const onDismiss = useEffectEvent(() => onFullscreenPlayerWillDismiss?.())
  const onRefused = useEffectEvent(() => onPlayRefused?.())

  useImperativeHandle(ref, () => controlsOf(() => player.current), [])
  useEffect(() => (player.current ? watchFullscreen(player.current, () => onDismiss()) : undefined), [])
  useEffect(() => {
    if (paused || !uri) return player.current?.pause()
    player.current?.play().catch((error: Error) => {
      if (error.name === 'NotAllowedError') onRefused()
      // aborted: it was paused again before it began
      else if (error.name !== 'AbortError') console.warn('the video does not play', error)
    })
  }, [paused, uri])

  const objectFit = resizeMode === 'cover' ? 'cover' : resizeMode === 'stretch' ? 'fill' : 'contain'
  return (
    <View {...props}>
      <video
        controls={controls}
        loop={repeat}
        muted={muted}
        playsInline
        poster={poster}
        ref={player}
        src={uri || undefined}
        style={{ borderRadius: 'inherit', height: '100%', objectFit, position: 'absolute', width: '100%' }}
      />
    </View>
  )
}

const controlsOf = (player: () => Player | null): VideoRef => ({
  pause: () => player()?.pause(),
  seek(time, tolerance) {
    const video = player()
    if (tolerance && video?.fastSeek) video.fastSeek(time)
    else if (video) video.currentTime = time
  },
  presentFullscreenPlayer() {
    const video = player()
    if (video?.requestFullscreen) video.requestFullscreen().catch((error) => console.warn('no full screen', error))
    else video?.webkitEnterFullscreen?.()
  },
  dismissFullscreenPlayer() {
    const video = player()
    if (video && document.fullscreenElement === video) void document.exitFullscreen()
    else video?.webkitExitFullscreen?.()
  },
})

function watchFullscreen(video: Player, onDismiss: () => void): () => void {
  const watching = new AbortController()
  const { signal } = watching
  video.addEventListener('fullscreenchange', () => document.fullscreenElement !== video && onDismiss(), { signal })
  video.addEventListener('webkitendfullscreen', onDismiss, { signal })
  return () => watching.abort()
}
