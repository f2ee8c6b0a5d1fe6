/*
 * Draws the account tab: open invitations to families on top, then the ways to family, settings
 * and help, then sharing, rating and the social pages. Invitations come from the model and appear
 * or vanish with it; the rest is fixed. Rows either navigate within the app or hand over to the
 * phone, through its share sheet, its store or a link.
 */
import { shareUrl, socialFacebookUrl, socialInstagramUrl, socialTiktokUrl } from '~/client/constants'
import { useFamilyInvitezSelf } from '~/component/model'
import { Rows } from '~/kit/sheet'
import { FamilyModel } from '~/model/familyModel/FamilyModel'
import { openAppStoreReview } from '~/native/appStore'
import { openURL } from '~/native/openURL'
import type { Navigation } from '~/navigation'
import { platform } from '~/platform'
import { Image } from '~/platform/ui'
import { image } from '~/static'
import { Row as SideBySide } from '~/ui/Row'
import { Screen, StatusBar } from '~/ui/Screen'
import { Sep } from '~/ui/Sep'
import { Title } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { plat, uiChar, useUi } from '~/ui/uiConfig'
import { ButtonRow, Row, Section } from '../kit'

/**
 * The non-breaking space keeps the app's name, and the store's, from being split across two lines.
 */
const { ldquo, nbsp, rdquo } = uiChar

/** The last of every row of tabs. */
export function AccountScreen({ navigation }: { navigation: Pick<Navigation, 'navigate'> }) {
  // Nothing loaded yet counts as no invitations, so the section stays away and the badge never
  // shows zero.
  const invitez = useFamilyInvitezSelf().familyInvitezSelf ?? []
  return (
    <Screen statusBar={<StatusBar />}>
      {invitez.length > 0 && (
        <Section badge={invitez.length} label="Family Invitations" style={{ marginBottom: 0, marginTop: 20 }}>
          {invitez.map(({ childz, familyKey, user }) => (
            <Row
              info={`From ${user?.name || 'a User'}`}
              key={familyKey}
              label={`Invitation to ${ldquo}${FamilyModel.toFamilyName(childz)}${rdquo}`}
              onPress={() => navigation.navigate('/account/family/invitee', { familyKey })}
              tagClick="selfInvite_account"
              tagSecretLabel
            />
          ))}
        </Section>
      )}
      <Title
        accessibilityRole="header"
        lineHeight={36}
        maxFontSizeMultiplier={1.25}
        numberOfLines={1}
        size={30}
        style={title}
      >
        Account
      </Title>
      <Sep />
      <Rows>
        <Row label="Family" onPress={() => navigation.navigate('/account/family/list')} tagClick="family_account" />
        <Row label="Settings" onPress={() => navigation.navigate('/account/settings')} tagClick="settings_account" />
        <Row label="Help" onPress={() => navigation.navigate('/account/help')} tagClick="help_account" />
      </Rows>
      <Section footer={<SocialPages />} label="Share & Social" style={{ marginBottom: 0, marginTop: 20 }}>
        <ButtonRow label={`Share Kuvi${nbsp}Baby With Friends`} onPress={shareApp} tagClick="shareApp_settings" />
        <ButtonRow
          label={`Rate Kuvi${nbsp}Baby on the ${plat('App', 'Play')}${nbsp}Store`}
          onPress={() => openAppStoreReview(false)}
          tagClick="rateApp_settings"
        />
      </Section>
    </Screen>
  )
}

/**
 * The label does three jobs: it is read out to screen readers, is the key in the list and, in
 * lower case, begins the click's tag, so "TikTok" gives "tiktok_social_settings". Labels must
 * therefore differ, and changing one changes what is counted.
 */
const socialPages = [
  { label: 'Facebook', icon: image('social_facebook'), url: socialFacebookUrl },
  { label: 'Instagram', icon: image('social_instagram'), url: socialInstagramUrl },
  { label: 'TikTok', icon: image('social_tiktok'), url: socialTiktokUrl },
]

/**
 * Has icons without text, which is why each one carries a label and the role of a link for screen
 * readers.
 */
function SocialPages() {
  const { color } = useUi()
  return (
    <SideBySide gap={2} style={{ paddingHorizontal: 5, paddingVertical: 13 }}>
      {socialPages.map(({ icon, label, url }) => (
        <TouchableView
          accessibilityLabel={label}
          accessibilityRole="link"
          key={label}
          onPress={() => openURL(url)}
          style={[round, { touchColor: color.charcoal20 }]}
          tagClick={`${label.toLowerCase()}_social_settings`}
        >
          <Image source={icon} style={{ height: 26, tintColor: color.kuviBlueWhite, width: 26 }} />
        </TouchableView>
      ))}
    </SideBySide>
  )
}

/**
 * The link stands after an empty line at the end of the text itself, so it also reaches targets
 * that take nothing but text. The title is passed separately and isn't part of the message.
 */
const shareApp = () =>
  platform.host.shareText(
    `I think you'll like the Kuvi Baby Tracker app. It's easy to use, free, and has no annoying ads. I'm using it to keep track of feedings, diapers, sleep and more!\n\n${shareUrl}`,
    { title: 'Share Kuvi Baby' },
  )

/**
 * Kept outside the component, so that each render passes the same object.
 */
const title = { marginBottom: 14, marginHorizontal: 16, marginTop: 20 } as const
/**
 * A radius of half the side makes the touch area a circle. The icon of 26 sits in the middle of
 * 44, with 9 to spare on each side, so it stays easy to hit.
 */
const round = { alignItems: 'center', borderRadius: 22, height: 44, justifyContent: 'center', width: 44 } as const
