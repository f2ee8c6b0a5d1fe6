/** Of a diagnostic report's lines as JSON. In UTF-8 that still fits into one call of the back end. */
export const MAX_REPORT_LENGTH = 250_000
