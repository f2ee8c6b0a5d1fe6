/**
 * Lets TypeScript accept stylesheet imports; whatever they export is untyped.
 */
declare module '*.css'
