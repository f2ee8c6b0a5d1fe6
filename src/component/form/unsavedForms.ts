/** Open forms into which something was entered, be they covered by another screen. By itself, since the first screen needs no form. */
export const unsavedForms = new Set<object>()
