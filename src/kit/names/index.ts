/**
 * Fields that hold names, each picked from a list or typed: medicines, symptoms, vaccines, foods.
 *
 *     <EditorSheet editor={editor} pages={namePages(editor, symptoms, medicines)}>
 *       <NameRows editor={editor} list={symptoms} />
 *       <MedicineRows editor={editor} />
 */
export { MedicineRows } from './MedicineRows'
export { NameRows, OpenNamesRow } from './NameRows'
export { foods, medicines, type NameList, symptoms, vaccines } from './nameLists'
export { namesOf, withEntry } from './nameMap'
export { namePages } from './namePages'
