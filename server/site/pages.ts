/** What the site says. People rely on it: whoever changes what the server keeps, or who may read it, changes `privacy` too. */
import { type SitePath, sitePath } from '../../src/commons/sitePath'
import { OPEN_APP } from '../http/page'
import { KEPT_REPORTS } from '../reports'

export interface SiteFacts {
  /** False where mails only go to the outbox. */
  sendsMail: boolean
  /** Whose services keep the data, where that is no server of one's own. */
  provider?: string
}
type Page = [title: string, content: string]

export const sitePages = (facts: SiteFacts): Record<SitePath, Page> => ({
  [sitePath.privacy]: ['Privacy Policy', privacy(facts)],
  [sitePath.terms]: ['Terms of Service', terms],
  [sitePath.faq]: ['Questions and answers', faq],
  [sitePath.share]: ['Kuvi Baby', share],
  [sitePath.shop]: notSet('shop'),
  [sitePath.shopAccount]: notSet('shop account'),
  [sitePath.facebook]: notSet('Facebook'),
  [sitePath.instagram]: notSet('Instagram'),
  [sitePath.tiktok]: notSet('TikTok'),
  [sitePath.appStore]: notSet('App Store'),
  [sitePath.playStore]: notSet('Play Store'),
})

const notSet = (place: string): Page => [
  `No ${place} page`,
  `<p>Whoever runs this server has not named ${/^[AI]/.test(place) ? 'an' : 'a'} ${place} page for Kuvi Baby.</p>`,
]

const privacy = ({ sendsMail, provider }: SiteFacts) => `
<p>Kuvi Baby keeps what you record on your device and on this server. This page says what the server keeps, and who can read it.${provider ? ` Its data lie with ${provider}.` : ''}</p>
<h2>What the server keeps</h2>
<ul>
<li><b>Your account:</b> name, email address, a hash of your password, when you signed up and last logged in, the country that your device is set to, your preferences, and which cards you have dismissed.</li>
<li><b>Your families:</b> profiles, caregivers, the names and addresses of people who are invited, and every entry with its time zone and who saved it. Of a deleted entry a mark stays, and of a removed profile only its kind (baby, parent or pregnancy), until the family is deleted.</li>
<li><b>Photos of entries.</b> Your device encrypts them, but their key lies on this server too, so that all caregivers can see them. One that no entry shows is removed after 30 days. Profile pictures stay on your device.</li>
<li><b>Your devices:</b> an identifier, the kind of phone, when it was last used, and messages about timers that wait for it.</li>
<li><b>Reminders,</b> if you allow notifications: their times and texts, which may name a child, your time zone, and the address at which your browser takes notifications.</li>
<li><b>Diagnostic reports,</b> only if you send one: a log of what you did in the app, which may hold names and addresses. Your last ${KEPT_REPORTS} are kept at most.</li>
${sendsMail ? '' : '<li><b>Emails.</b> This server sends none: it keeps each as a file for whoever runs it.</li>'}
<li><b>A log</b> of failures and of reports received. It may hold the identifiers of accounts, families and entries, and the address of an email that could not be sent. ${provider ? `Network addresses are kept as hashes for up to two days, to slow down abuse, and stand in the logs of ${provider}.` : 'Network addresses are only held in memory, to slow down abuse.'}</li>
</ul>
<h2>Who can read it</h2>
<ul>
<li>The caregivers of a family see and change all its profiles, entries and photos. They also see each other’s names; their apps can also read each other’s country and choice about product updates.</li>
<li>Somebody who is invited sees the family’s profiles, and the same details of whoever invited them. Anybody who knows your address can find out whether it has an account or an invitation here.</li>
<li>Your pregnancy and postpartum profiles are not shared with caregivers.</li>
<li><b>Whoever runs this server can read everything on it,</b> photos included, and can sign in as you.${provider ? ` ${provider} stores it and could read it, too.` : ''}</li>
<li>Reminders travel through the push service of your browser’s maker, encrypted: it learns when one is sent, not what it says.${sendsMail ? ' Emails pass through the mail service that this server uses.' : ''}</li>
</ul>
<p>The app sets no cookies, and sends nothing to services for advertising, analytics or crash reports. Pictures, links and shops that it shows from other sites are loaded from there.</p>
<h2>Taking it out, and deleting it</h2>
<p>“Export Data” on a profile’s page gives you its entries as a file, without photos and without a pregnancy’s appointments.</p>
<p>Account → Settings → Email &amp; password → Delete account erases at once your account, your reminders and reports, and the families that you own, with their entries and photos. What you recorded in somebody else’s family stays there. So do invitations that were mailed to others, the log, and any backups that whoever runs this server has made. Your other devices are logged out but may keep their copy, so log out there first.</p>
<p>Should such a backup ever be put back, your account is back with it, with the password of that time: delete it again.</p>`

const terms = `
<p>Whoever runs this server has set no terms of their own. These things hold all the same:</p>
<ul>
<li>Kuvi Baby is a notebook. It gives no medical advice: if you are worried about your baby or yourself, ask a doctor or midwife.</li>
<li>A reminder may come late or not at all, for example without a connection. Don’t rely on it alone for medicine.</li>
<li>Nobody promises that this server stays available or keeps backups. Export what you don’t want to lose.</li>
<li>Caregivers whom you invite can see, change and delete the family’s entries.</li>
<li>You can delete your account at any time, and whoever runs the server can block it.</li>
</ul>
<p>The <a href="${sitePath.privacy}">Privacy Policy</a> says what is kept, and who can read it.</p>`

const faq = `
<h2 id="offline">Does it work without a connection?</h2>
<p>Yes. Entries are saved on your device, and reach the other caregivers once you have one again. Inviting or removing somebody, removing a profile and changes to your account need it at once.</p>
<h2 id="caregivers">How do I add a caregiver?</h2>
<p>Open Account → Family, choose the family and add a caregiver. They sign up or log in with the address that you invited. No email has to arrive for that. If this server takes no new accounts, ask whoever runs it to let them sign up.</p>
<h2 id="napreminder">How do nap reminders work?</h2>
<p>With a fixed schedule, they ring at the times that you set.</p>
<p>With wake windows, you set how long your baby stays awake before each nap. The first window begins with the day or when your baby wakes, whichever is later, and each further one when a nap that you recorded ends. Nothing rings while a sleep timer runs. When no nap fits before the night any more, the reminder is for bedtime.</p>
<h2 id="reminders">Why doesn’t a reminder ring?</h2>
<p>Switch on “Reminders” under Account → Settings → Communication preferences. While the app is closed, your phone needs a connection at that moment, and an iPhone needs the app on its home screen.</p>
<h2 id="milestones">What if a milestone isn’t ticked?</h2>
<p>Most children do these things by that age. If yours doesn’t do one of them yet, tell the doctor, and ask about a developmental screening. <a href="https://www.cdc.gov/act-early/milestones/index.html">The CDC</a> advises not to wait: help that begins early can make a real difference. For a baby who was born early, count the age from the due date.</p>
<h2 id="export">How do I take my entries along?</h2>
<p>“Export Data” on a profile’s page makes a table of its entries and their notes, which a spreadsheet can open. It leaves out photos and a pregnancy’s appointments.</p>
<h2 id="changeemail">How do I change my email address?</h2>
<p>The app can’t change it. You can invite your new address as a caregiver and sign up with it: that account then sees all entries of the family.</p>
<p>Your pregnancy and postpartum entries stay with the old account. If the old account created the family, don’t delete it: that would delete the family for everybody.</p>
<h2 id="delete">How do I delete my account?</h2>
<p>Open Account → Settings → Email &amp; password → Delete account. The <a href="${sitePath.privacy}">Privacy Policy</a> says what that erases.</p>`

const share = `
<p>Record feedings, diapers and sleep with one hand, and share them with everybody who cares for your baby. It also works without a connection.</p>
<p>There is nothing to install: open it on your phone and add it to the home screen.</p>${OPEN_APP}`
