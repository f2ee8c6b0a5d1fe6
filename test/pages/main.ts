/** Parts of the app that tests open by themselves, each under a host name of its own: http://gallery.localhost */
const pages = {
  editors: () => import('~/activity/editors/testing/page'),
  gallery: () => import('~/app/gallery/testing/page'),
  phone: () => import('~/platform/browser/testing/page'),
  router: () => import('~/router/testing/page'),
}
export type PageName = keyof typeof pages

const { open } = await pages[location.hostname.split('.')[0] as PageName]()
await open()
