import { installPlatform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'

// each test file gets a fresh phone; a test that looks at it installs its own
installPlatform(memoryPlatform())
