/*
 * Gives the stored colours and textures of a diaper their labels, pictures and sizes.
 * `pictureEnum` turns each table into an enumeration with a second list, `allOrd`, for the order
 * on screen. When the module loads, the keys are compared with the stored ones, so a choice has to
 * be added in both places.
 */
import { DiaperColor as StoredColor, DiaperTexture as StoredTexture } from '~/commons/type/diaper'
import { image } from '~/static'
import type { ColorKey } from '~/ui/palette'
import { assertSameKeyz } from './iconEnum'
import { pictureEnum } from './pictureEnum'

const color = (label: string, colorKey: ColorKey, ord: number, width: number, height: number) => ({
  label,
  colorKey,
  ord,
  imageStyle: { width, height },
})

/**
 * The keys stand in the stored order, while `ord` gives the one on screen: black 0, green 1,
 * yellow 2, brown 3, red 4, gray 5.
 */
export const DiaperColor = pictureEnum({
  BLACK: { ...color('Black', 'diaperColorBlack', 0, 40, 41), imageSource: image('diaper/color_black') },
  BROWN: { ...color('Brown', 'diaperColorBrown', 3, 41, 40), imageSource: image('diaper/color_brown') },
  GRAY: { ...color('Gray', 'diaperColorGray', 5, 42, 38), imageSource: image('diaper/color_gray') },
  GREEN: { ...color('Green', 'diaperColorGreen', 1, 40, 39), imageSource: image('diaper/color_green') },
  RED: { ...color('Red', 'diaperColorRed', 4, 41, 38), imageSource: image('diaper/color_red') },
  YELLOW: { ...color('Yellow', 'diaperColorYellow', 2, 41, 38), imageSource: image('diaper/color_yellow') },
})

/**
 * On screen these run from runny (0) through mucousy, mushy and solid to pebbles (4). They have no
 * `colorKey`, unlike the colours above.
 */
export const DiaperTexture = pictureEnum({
  MUCOUS: {
    label: 'Mucousy',
    ord: 1,
    imageSource: image('diaper/texture_mucous'),
    imageStyle: { width: 34, height: 48, marginTop: 1 },
  },
  MUSH: { label: 'Mushy', ord: 2, imageSource: image('diaper/texture_mush'), imageStyle: { width: 40, height: 40 } },
  PEBBLE: {
    label: 'Pebbles',
    ord: 4,
    imageSource: image('diaper/texture_pebble'),
    imageStyle: { width: 38, height: 33, marginLeft: 3 },
  },
  RUN: { label: 'Runny', ord: 0, imageSource: image('diaper/texture_run'), imageStyle: { width: 38, height: 42 } },
  SOLID: {
    label: 'Solid',
    ord: 3,
    imageSource: image('diaper/texture_solid'),
    imageStyle: { width: 40, height: 38, marginBottom: 4 },
  },
})

// Compares the joined lists of keys, so order counts as well as presence: BROWN moved ahead of
// BLACK would fail.
assertSameKeyz(DiaperColor, StoredColor, 'DiaperColor')
assertSameKeyz(DiaperTexture, StoredTexture, 'DiaperTexture')
