export const toTrimester = (weekNum: number): string =>
  `${weekNum <= 13 ? 'First' : weekNum <= 27 ? 'Second' : 'Third'} trimester`
