/** The device's conventions; the texts themselves are English whatever its language. */
export interface NumberLocale {
  readonly timeHour24?: boolean
  /** The decimal separator; "." when the locale has none. */
  readonly numberDecimal?: string
}

export interface LocaleOptions {
  readonly locale?: NumberLocale
}
