/** How the tests start Chromium. */

const unwanted = [
  // each window would draw its address bar's list in a process of its own: a fifth of all that a short journey costs
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  // what Playwright relies on being off, since this list takes the place of its own
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'PaintHolding',
  'ThirdPartyStoragePartitioning',
  // and what asks the browser's maker
  'AimEnabled',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PreconnectToSearch',
]

export const launchOptions = {
  executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
  // with `gc`, a test has the garbage collected in the middle of something
  args: ['--no-sandbox', `--disable-features=${unwanted}`, '--js-flags=--expose-gc'],
}
