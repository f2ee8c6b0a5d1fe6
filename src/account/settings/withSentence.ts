/** For a row that explains itself in a whole sentence, and grows to fit it. */
export const withSentence = (info: string) =>
  ({
    autoHeight: true,
    info,
    infoNumberOfLines: null,
    infoStyle: { fontSize: 14, marginTop: 4 },
    style: { paddingVertical: 12 },
  }) as const
