import { vi } from 'vitest'
import { installPlatform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'

// each test file gets a fresh phone; a test that looks at it installs its own
installPlatform(memoryPlatform())

// what comes from another phone may take longer than the usual second while all cores are busy with other tests
const { waitFor } = vi
vi.waitFor = (check, options) =>
  waitFor(check, { timeout: 10_000, ...(typeof options === 'number' ? { timeout: options } : options) })
