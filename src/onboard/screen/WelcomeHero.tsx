import { Image } from '~/platform/ui'
import type { ImageSource } from '~/static'

/** A parent with a child, on the screen that welcomes new users. */
export const WelcomeHero = () => <Image accessibilityLabel="Parent and child smiling" source={picture} style={frame} />

const frame = { aspectRatio: 16 / 9, borderRadius: 14, height: 'auto', overflow: 'hidden', width: '100%' } as const

const picture: ImageSource = {
  name: 'onboard/welcome_hero',
  width: 640,
  height: 360,
  svg: `
<rect width="640" height="360" fill="#fbe3cd"/>
<circle cx="452" cy="128" r="104" fill="#ffdf8e"/>
<path d="M0 262c90-44 176-34 262-6s220 44 378-16v120H0z" fill="#cfe3c0"/>
<path d="M0 308c120-30 230-24 330-4s200 18 310-12v68H0z" fill="#b4d3a8"/>
<g fill="#fff" opacity=".75"><ellipse cx="112" cy="86" rx="46" ry="14"/><ellipse cx="142" cy="74" rx="30" ry="14"/><ellipse cx="566" cy="62" rx="38" ry="12"/></g>
<path d="M206 128c-6-62 40-96 86-92 48 4 76 42 70 92-4 40 6 66 16 92H196c12-30 14-58 10-92z" fill="#5b3a2c"/>
<path d="M152 360c2-86 46-126 112-132h42c64 8 104 52 108 132z" fill="#31537c"/>
<path d="M262 196h46v34c-4 20-40 20-46 0z" fill="#dd9f7b"/>
<ellipse cx="288" cy="142" rx="55" ry="62" fill="#ecb491"/>
<path d="M230 136c4-46 36-70 66-66 30 2 48 26 50 62-26-4-48-16-62-36-12 20-30 34-54 40z" fill="#5b3a2c"/>
<g fill="none" stroke="#5b3a2c" stroke-width="4" stroke-linecap="round"><path d="M258 146q8 7 17 1M303 148q8 7 17 0"/><path d="M274 172q17 17 34-1" stroke="#b4573f"/></g>
<g fill="#f08f77" opacity=".45"><circle cx="254" cy="164" r="10"/><circle cx="324" cy="165" r="10"/></g>
<path d="M300 360c-16-58 10-110 70-114 58-2 92 40 84 114z" fill="#bae1ef"/>
<circle cx="372" cy="212" r="46" fill="#f6c9a9"/>
<path d="M336 186c10-24 52-34 72-6-18-4-34-4-44 2-8 4-18 6-28 4z" fill="#8a5a3f"/>
<path d="M372 168c-2-10 6-16 14-12" fill="none" stroke="#8a5a3f" stroke-width="5" stroke-linecap="round"/>
<g fill="none" stroke="#5b3a2c" stroke-width="4" stroke-linecap="round"><path d="M348 212q7 6 14 0M383 212q7 6 14 0"/><path d="M360 230q12 14 26 0" stroke="#b4573f"/></g>
<g fill="#f08f77" opacity=".45"><circle cx="344" cy="227" r="8"/><circle cx="402" cy="227" r="8"/></g>
<path d="M322 268c32 22 76 22 106-2" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round" opacity=".8"/>
<path d="M176 360c-4-40 30-54 74-44 52 12 108 14 164-6 14-4 24 10 14 22-20 22-52 28-92 28z" fill="#3d6594"/>
<path d="M404 312c14-12 34-12 40 0s-6 24-24 24-26-14-16-24z" fill="#ecb491"/>`,
}
