/*
 * Turns a view into a picture and hands pictures or CSV text to the platform for sharing. A
 * picture is known by its uri from capture to release, so `deleteScreenshot` belongs after sharing
 * has settled.
 */
import { named } from '~/client/log'
import { platform, type ShareResult } from '~/platform'
import { captureView, measure, releaseCapture } from '~/platform/ui'
import { shareSheet } from './shareSheet'

const log = named('native/screenshot')
const exportLog = named('native/export')

export interface Screenshot {
  height: number
  uri: string
  width: number
}

/** A picture of a view as it is drawn; nothing when it isn't shown. */
export async function captureScreenshotOfView(view: unknown): Promise<Screenshot | undefined> {
  const size = measure(view)
  // Measured first: a view without a size is never captured, so the caller then has nothing to
  // release.
  if (!size) return undefined
  const uri = await captureView(view)
  log.debug(uri)
  return { ...size, uri }
}

/** Frees the picture; every screenshot ends here. */
export function deleteScreenshot(screenshot: Screenshot): void {
  log.debug('deleteScreenshot', screenshot.uri)
  releaseCapture(screenshot.uri)
}

/**
 * The uri has to be unreleased until the returned promise settles.
 */
export const shareScreenshot = (screenshot: Screenshot, fileName = 'Kuvi Baby.png'): Promise<ShareResult> =>
  shareSheet(log, () => platform.files.shareScreenshot(screenshot.uri, fileName))

export const shareCsvExport = (csv: string, fileName: string): Promise<ShareResult> =>
  shareSheet(exportLog, () => platform.files.shareCsvExport(csv, fileName))
