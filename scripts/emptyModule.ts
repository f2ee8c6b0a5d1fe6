/**
 * Stands in as a module with no content: its default export is undefined.
 */
export default undefined
