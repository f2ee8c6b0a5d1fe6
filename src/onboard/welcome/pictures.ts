/** The drawings of the welcome slides: one colour each, which the slide sets. */
import type { ImageSource } from '~/static'

/**
 * The svg holds only the shapes, in coordinates of width by height. They are painted in
 * currentColor, which lets one tint colour the whole picture.
 */
const picture = (name: string, width: number, height: number, svg: string): ImageSource => ({
  name: `onboard/${name}`,
  width,
  height,
  svg,
})

/** What is shown below the face (its colour) and above it (hair, eyes, mouth). */
function face(
  name: string,
  width: number,
  height: number,
  skin: string,
  hair: readonly string[],
  lines: string,
  stroke = 2,
  cheeks = '',
) {
  // Moves the skin right and down by the same amount: not at all for base, by the width of the
  // stroke for bg.
  const filled = (shift: number) => `<path transform="translate(${shift} ${shift})" fill="currentColor" d="${skin}"/>`
  // Skin and lines form one path, so they share one stroke. The lines must begin with their own M,
  // or they would go on from where the skin starts.
  const drawn = `<path d="${skin}${lines}" fill="none" stroke="currentColor" stroke-width="${stroke}" stroke-linecap="round" stroke-linejoin="round"/>`
  return {
    base: picture(`${name}base`, width, height, filled(0)),
    // a little off its outline, as in a hand print
    bg: picture(`${name}bg`, width, height, filled(stroke)),
    outline: picture(
      `${name}outline`,
      width,
      height,
      `${hair.map((d) => `<path fill="currentColor" fill-rule="evenodd" d="${d}"/>`).join('')}<path fill="currentColor" fill-opacity="0.16" d="${cheeks}"/>${drawn}`,
    ),
  }
}

/** A round shape by its centre and its radii. */
const oval = (x: number, y: number, rx: number, ry = rx) =>
  `M${x - rx} ${y}a${rx} ${ry} 0 1 0 ${2 * rx} 0a${rx} ${ry} 0 1 0 ${-2 * rx} 0Z`

/**
 * The skin becomes "M15 44a26 27 0 1 0 52 0a26 27 0 1 0 -52 0Z": two half turns, reaching from 15
 * to 67 across and from 17 to 71 down. With one radius, as in oval(31, 44, 7), the shape is a
 * circle.
 */
const grandmother = face(
  'caregiver_face0',
  83,
  74,
  oval(41, 44, 26, 27),
  [oval(41, 9, 9, 8), 'M14 44C11 22 25 13 41 13S71 22 68 44C65 32 56 26 41 26S17 32 14 44Z'],
  `${oval(31, 44, 7)}${oval(51, 44, 7)}M38 43q3-2 6 0M33 58q8 7 16 0`,
)
/**
 * The three hair shapes share one string on purpose: the last lies inside the second, and the
 * even-odd rule leaves it open. In a string of its own it would be filled.
 */
const father = face(
  'caregiver_face1',
  84,
  77,
  `M16 34C16 14 28 8 42 8S68 14 68 34V44C68 62 56 73 42 73S16 62 16 44Z`,
  [
    'M14 36C12 12 26 3 44 4 62 3 72 16 70 36 66 32 66 24 60 20 48 24 32 24 24 18 19 24 18 32 14 36ZM16 42C20 54 28 51 42 51S64 54 68 42C70 62 56 75 42 75S14 62 16 42ZM33 59q9 7 18 0-9-4-18 0Z',
  ],
  'M30 37v2M54 37v2M42 38q-3 6 1 6',
)
const mother = face(
  'caregiver_face2',
  90,
  74,
  oval(45, 38, 23, 26),
  [
    'M45 3C22 3 15 19 15 38 15 54 12 62 8 68 16 72 26 71 32 66 24 60 21 50 22 38 36 36 46 30 52 21 56 30 62 35 68 38 69 50 66 60 58 66 64 71 74 72 82 68 78 62 75 54 75 38 75 19 68 3 45 3Z',
  ],
  'M32 42q4 4 8 0M50 42q4 4 8 0M38 53q7 6 14 0',
)
/**
 * No filled hair here, only lines. The stroke of 2.5 also sets the colour 2.5 off the outline.
 */
const baby = face(
  'caregiver_face3',
  140,
  146,
  `M18 78C18 44 42 26 70 26S122 44 122 78C136 74 136 96 121 94 114 122 94 136 70 136S26 122 19 94C4 96 4 74 18 78Z`,
  [],
  'M68 26C60 8 84 4 84 16 84 24 73 24 74 17M40 80q8 8 17 0M83 80q8 8 17 0M58 104q12 11 24 0',
  2.5,
  oval(39, 97, 8, 5) + oval(101, 97, 8, 5),
)
/**
 * The order counts: the slide pairs each face with a place and its colour by index.
 */
export const facez = [grandmother, father, mother, baby] as const

/**
 * One path, drawn for a box of 24 by 24, is stretched to each size: 21 by 29 scales it by 0.875
 * across and about 1.21 down, which gives a slimmer heart.
 */
const heart = (name: string, width: number, height: number) =>
  picture(
    name,
    width,
    height,
    `<path transform="scale(${width / 24} ${height / 24})" fill="currentColor" d="M12 22C5 16 1 12 1 7.5 1 4 3.6 1.5 6.7 1.5 9 1.5 11 2.7 12 4.8 13 2.7 15 1.5 17.3 1.5 20.4 1.5 23 4 23 7.5 23 12 19 16 12 22Z"/>`,
  )
export const heartz = [
  heart('caregiver_heart0', 21, 29),
  heart('caregiver_heart1', 25, 27),
  heart('caregiver_heart2', 24, 26),
] as const

/**
 * A wide arc of radius 11.7 goes out and one of radius 10 comes back to the same point, which
 * leaves a crescent.
 */
export const moon = picture(
  'dark_moon',
  24,
  29,
  '<path fill="currentColor" d="M14.5 3A11.7 11.7 0 1 0 22.5 20 10 10 0 0 1 14.5 3Z"/>',
)

/** Four points and five. */
export const starz = [
  picture(
    'dark_star0',
    11,
    10,
    '<path fill="currentColor" d="M5.5 0 6.8 3.7 11 5 6.8 6.3 5.5 10 4.2 6.3 0 5 4.2 3.700Z"/>',
  ),
  picture(
    'dark_star1',
    11,
    11,
    '<path fill="currentColor" d="M5.5.5 7 4 10.7 4.3 7.9 6.8 8.7 10.5 5.5 8.5 2.3 10.5 3.1 6.8.3 4.3 4 4Z"/>',
  ),
] as const
