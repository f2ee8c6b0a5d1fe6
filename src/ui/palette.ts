/** Red, green, blue and opacity, each a whole number from 0 to 255. */
type Channels = readonly [number, number, number, number]

// truncated, never rounded: half opacity is 127
const channel = (value: number) => Math.trunc(Math.min(Math.max(value, 0), 255))
const rgb = (r = 0, g = 0, b = 0, opacity = 1): Channels => [channel(r), channel(g), channel(b), channel(opacity * 255)]
const alpha = ([r, g, b]: Channels, opacity: number) => rgb(r, g, b, opacity)
/** The opaque colour that is seen when `color` lies over the background with that opacity. */
const over = (color: Channels, opacity: number, background: Channels = rgb(255, 255, 255)): Channels => {
  const mix = (i: 0 | 1 | 2) => (1 - opacity) * background[i] + opacity * color[i]
  return rgb(mix(0), mix(1), mix(2))
}
const toText = (color: Channels) => `#${color.map((value) => value.toString(16).padStart(2, '0')).join('')}`

const light = {
  // brand blue and surfaces
  kuviBlueWhite: rgb(49, 83, 124),
  kuviBlueLight: rgb(49, 83, 124),
  kuviBlueDark: rgb(49, 83, 124),
  kuviBlueBrightKuviBlue: rgb(49, 83, 124),
  kuviBlueSurface: rgb(49, 83, 124),
  kuviBlueSurface2: rgb(49, 83, 124),
  brownBright: rgb(235, 230, 216),
  creamDark: rgb(238, 233, 219),
  creamDim: rgb(249, 247, 244),
  dandelionSurface: rgb(240, 235, 221),
  dandelionDark: rgb(240, 235, 221),
  darkSurface2: rgb(34, 38, 52),
  surface: rgb(44, 49, 61),
  warmNeutral: rgb(254, 251, 248),
  whiteDark: rgb(255, 255, 255),
  whiteNight: over(rgb(0, 0, 0), 0.03),
  whiteSurface: rgb(255, 255, 255),
  whiteSurface2: rgb(255, 255, 255),
  whiteTransparent: rgb(255, 255, 255),
  whiteWhite: rgb(255, 255, 255),
  uiPhotoBg: rgb(34, 38, 52),
  uiShadow: rgb(0, 0, 0),
  uiTabInactive: rgb(153, 153, 153),
  uiTransition: rgb(255, 255, 255),
  transparent: alpha(rgb(255, 255, 255), 0),

  // greys, text, states
  barnRed: rgb(241, 98, 36),
  charcoal: rgb(64, 63, 59),
  forestGreen: rgb(66, 93, 67),
  grayExtraLight: rgb(246, 246, 247),
  grayLight: rgb(230, 230, 230),
  grayMedium: rgb(153, 153, 153),
  grayWarm: rgb(192, 189, 188),
  pinkBright: rgb(235, 167, 159),
  redError: rgb(236, 97, 95),
  yellowBright: rgb(252, 227, 150),
  skeleton: alpha(rgb(64, 95, 78), 0.08),
  skeletonSubtle: alpha(rgb(64, 95, 78), 0.06),

  // accents and icon backgrounds
  softBlue: rgb(186, 225, 239),
  sunnyYellow: rgb(255, 206, 76),
  dustyRose: rgb(248, 170, 158),
  dandelion: rgb(240, 235, 221),
  lilac: rgb(220, 199, 249),
  softGreen: rgb(178, 224, 146),
  cornflower: rgb(206, 209, 242),
  dayflower: rgb(196, 218, 242),
  agave: rgb(171, 222, 229),
  softBlueIcon: rgb(186, 225, 239),
  sunnyYellowIcon: rgb(255, 206, 76),
  dustyRoseIcon: rgb(248, 170, 158),
  lilacIcon: rgb(220, 199, 249),
  softGreenIcon: rgb(178, 224, 146),
  cornflowerIcon: rgb(206, 209, 242),
  agaveIcon: rgb(171, 222, 229),
  parentDrinkIcon: rgb(196, 218, 242),

  // profile avatars
  profileGreen: rgb(178, 224, 146),
  profileYellow: rgb(255, 249, 174),
  profileBlue: rgb(186, 225, 239),
  profilePink: rgb(254, 226, 208),

  // records
  sleep: rgb(160, 198, 240),
  breast: rgb(255, 206, 76),
  bottle: rgb(246, 161, 58),
  combo: rgb(255, 230, 155),
  solids: rgb(246, 111, 58),
  pumpUnspecified: rgb(212, 159, 153),
  pumpRight: rgb(248, 170, 158),
  pumpLeft: rgb(255, 131, 112),
  diaper: rgb(138, 120, 70),
  diaperTimeline: rgb(138, 120, 70),
  diaperDirty: rgb(138, 120, 70),
  diaperWet: rgb(189, 173, 137),
  diaperDry: rgb(247, 238, 212),

  // diaper colours and texture
  diaperColorBlack: rgb(69, 38, 10),
  diaperColorBrown: rgb(115, 76, 21),
  diaperColorGray: rgb(219, 218, 218),
  diaperColorGreen: rgb(127, 166, 56),
  diaperColorRed: rgb(207, 64, 50),
  diaperColorYellow: rgb(231, 192, 76),
  diaperTexture: rgb(225, 217, 201),

  // foods and meals
  foodApple: rgb(211, 98, 98),
  foodApplesauce: rgb(249, 212, 93),
  foodAvocado: rgb(156, 198, 128),
  foodBanana: rgb(254, 221, 84),
  foodBlueberries: rgb(196, 218, 242),
  foodBread: rgb(232, 216, 174),
  foodButternutSquash: rgb(241, 166, 22),
  foodCarrot: rgb(253, 139, 14),
  foodCategoryGrain: rgb(231, 210, 148),
  foodCategoryProtein: rgb(217, 198, 150),
  foodCereal: rgb(240, 235, 221),
  foodChicken: rgb(232, 194, 86),
  foodEgg: rgb(248, 206, 78),
  foodMango: rgb(253, 209, 1),
  foodPeach: rgb(254, 184, 4),
  foodPeanutButter: rgb(214, 160, 9),
  foodPotato: rgb(222, 208, 169),
  foodPumpkin: rgb(239, 121, 41),
  foodStrawberries: rgb(209, 117, 117),
  foodSweetPotato: rgb(247, 174, 79),
  mealTypeDinner: rgb(239, 121, 41),
  mealTypeLunch: rgb(232, 216, 174),
  mealTypeSnack: rgb(209, 175, 97),
}

/** What differs at night. */
const dark: typeof light & { dandelionIcon: Channels } = {
  ...light,
  kuviBlueWhite: rgb(255, 255, 255),
  kuviBlueLight: rgb(79, 115, 158),
  kuviBlueDark: rgb(34, 38, 52),
  kuviBlueBrightKuviBlue: rgb(79, 115, 158),
  kuviBlueSurface: rgb(44, 49, 61),
  kuviBlueSurface2: rgb(83, 92, 111),
  creamDark: rgb(44, 48, 62),
  creamDim: rgb(34, 38, 52),
  dandelionSurface: rgb(44, 49, 61),
  dandelionDark: rgb(34, 38, 52),
  darkSurface2: rgb(83, 92, 111),
  warmNeutral: rgb(34, 38, 52),
  whiteDark: rgb(34, 38, 52),
  whiteNight: rgb(51, 59, 77),
  whiteSurface: rgb(44, 49, 61),
  whiteSurface2: rgb(83, 92, 111),
  whiteTransparent: alpha(rgb(255, 255, 255), 0),
  uiTabInactive: rgb(124, 130, 135),
  uiTransition: rgb(0, 0, 0),
  barnRed: rgb(255, 100, 32),
  charcoal: rgb(255, 255, 255),
  grayExtraLight: rgb(44, 48, 62),
  grayLight: rgb(96, 105, 124),
  grayWarm: rgb(138, 138, 138),
  skeleton: alpha(rgb(255, 255, 255), 0.08),
  skeletonSubtle: alpha(rgb(255, 255, 255), 0.06),
  softBlueIcon: rgb(143, 172, 186),
  sunnyYellowIcon: rgb(240, 197, 82),
  dustyRoseIcon: rgb(229, 144, 135),
  lilacIcon: rgb(167, 154, 193),
  softGreenIcon: rgb(158, 196, 139),
  cornflowerIcon: rgb(101, 105, 125),
  agaveIcon: rgb(152, 197, 204),
  dandelionIcon: rgb(214, 210, 197),
  parentDrinkIcon: rgb(154, 183, 214),
  profileGreen: rgb(158, 196, 139),
  profileYellow: rgb(240, 197, 82),
  profileBlue: rgb(44, 49, 61),
  profilePink: rgb(229, 144, 135),
  sleep: rgb(154, 183, 214),
  diaper: rgb(189, 173, 137),
  diaperTimeline: rgb(247, 238, 212),
}

const derive = (base: typeof light) => ({
  charcoal20: alpha(base.charcoal, 0.2),
  charcoal50: alpha(base.charcoal, 0.5),
  warmNeutral00: alpha(base.warmNeutral, 0),
  kuviBlue60: alpha(base.kuviBlueWhite, 0.6),
  kuviBlueLight15: alpha(base.kuviBlueLight, 0.15),
  kuviBlueLight50: alpha(base.kuviBlueLight, 0.5),
  softGreen70: over(base.softGreen, 0.7),
  redErrorBg: over(base.redError, 0.1, base.whiteSurface),
  uiGraphicOutline: base.kuviBlueWhite,
  uiGraphicOutline50: alpha(base.kuviBlueWhite, 0.5),
  uiStatusBar: over(rgb(0, 0, 0), 0.4),
  whiteSurface20: alpha(base.whiteSurface, 0.2),
  whiteSurface50: alpha(base.whiteSurface, 0.5),
  sunnyYellowLight: alpha(base.sunnyYellow, 0.3),
})

/** Keys of both palettes. */
export type ColorKey = keyof typeof light | keyof ReturnType<typeof derive>
type Colors = { readonly [key in ColorKey]: string }

/** The ground of an icon may also name the one colour that exists only at night. */
export type IconColorKey = ColorKey | 'dandelionIcon'

/** Colours as text by colour key. `std` holds the light palette in both variants, for content on coloured surfaces. */
export type Palette = Colors & { readonly dandelionIcon?: string; readonly std: Colors }

const resolve = (base: typeof light) =>
  Object.fromEntries(Object.entries({ ...derive(base), ...base }).map(([key, color]) => [key, toText(color)])) as Colors

const std = resolve(light)
export const lightPalette: Palette = { ...std, std }
export const darkPalette: Palette = { ...resolve(dark), std }
