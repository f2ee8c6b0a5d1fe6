/**
 * The open forms that hold input, also those beneath another screen. In a module of its own, so that whoever asks needn't load
 * the form framework: the first screen has no form.
 */
export const unsavedForms = new Set<object>()
