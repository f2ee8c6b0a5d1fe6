// Builds every picture of the app from `icons/names.json` (asset name → source) and `icons/sources/*.svg`. In a source,
// class "fill" marks the shapes that take the tint, class "tint" one that has no outline of its own.
// Fails when the code names a picture that doesn't exist.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { image } from '../src/static/image'
import type { PictureData } from '../src/static/PictureData'

const root = join(import.meta.dirname, '..')
const names = JSON.parse(readFileSync(join(root, 'scripts/icons/names.json'), 'utf8')) as PictureData['names']

/**
 * Splits a drawing into two strings of markup. A shape without a class goes into `line`, one of
 * class "tint" into `fill`, and one of class "fill" into both, so that it gets tint and outline.
 */
function read(source: string): PictureData['sources'][string] {
  const svg = readFileSync(join(root, 'scripts/icons/sources', `${source}.svg`), 'utf8')
  const size = Number(/viewBox="0 0 (\d+)/.exec(svg)?.[1])
  // Only self-closing tags of these kinds are taken, so a group around them, with its attributes,
  // is lost.
  const shapes = [...svg.matchAll(/<(?:path|circle|rect|ellipse|line|polyline|polygon)[^>]*\/>/g)].map(
    ([shape]) => shape,
  )
  // Runs after the filters, which still need the class it removes. Decimals lose their trailing
  // zeros: 1.50 becomes 1.5 and 2.00 becomes 2, while 1.05 stays, as a digit follows its zero.
  const plain = (shape: string) =>
    shape
      .replace(/ class="\w+"/, '')
      .replace(/\s+\/>/, '/>')
      .replace(/(\.\d*?)0+(?=\D)/g, (_, digits: string) => (digits === '.' ? '' : digits))
  return {
    ...(size === 24 ? {} : { size }),
    fill: shapes
      .filter((shape) => shape.includes('class='))
      .map(plain)
      .join(''),
    line: shapes
      .filter((shape) => !shape.includes('class="tint"'))
      .map(plain)
      .join(''),
  }
}

/**
 * A drawing that several names share is read and written once.
 */
const used = new Set(Object.values(names).flatMap((sources) => Object.values(sources)))
const data: PictureData = {
  names,
  sources: Object.fromEntries([...used].sort().map((source) => [source, read(source)])),
}
writeFileSync(
  join(root, 'src/static/generated/pictures.ts'),
  `// Made by \`npm run icons\`.\nimport type { PictureData } from '../PictureData'\n\nexport const pictures = ${JSON.stringify(data)} satisfies PictureData\n`,
)

/**
 * Finds literal names in single quotes only, so a computed one goes unchecked. layers('home')
 * needs three pictures: homebase, homebg and homeoutline. The lookup uses the data just built,
 * after it was written, so the new file stays even when this check fails.
 */
const missing = readdirSync(join(root, 'src'), { recursive: true, encoding: 'utf8' })
  .filter((file) => /(?<!\.test)\.tsx?$/.test(file))
  .flatMap((file) =>
    [...readFileSync(join(root, 'src', file), 'utf8').matchAll(/\b(image|layers)\('([^']+)'\)/g)].flatMap(
      ([, kind, name]) =>
        (kind === 'layers' ? ['base', 'bg', 'outline'] : ['']).map((layer) => ({ file, name: name + layer })),
    ),
  )
  .filter(({ name }) => !image(name, data).svg)
if (missing.length) {
  for (const name of new Set(missing.map((use) => use.name)))
    console.error(
      `${name} (${missing.find((use) => use.name === name)?.file}) has no picture: add it to scripts/icons/names.json`,
    )
  process.exit(1)
}
// Each layered name counts for its three pictures. The others are merged by name first, so one
// that is in two groups counts once.
console.log(
  `${Object.keys(names.layered).length * 3 + Object.keys({ ...names.single, ...names.solid, ...names.shaded }).length} pictures from ${used.size} drawings`,
)
