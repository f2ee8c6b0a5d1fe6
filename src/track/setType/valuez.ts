/** What the pick lists offer before a family has used values of its own. */
import { Routine } from '../enum/routine'

export const allMedicineNamez: readonly string[] = [
  'Amoxicillin',
  'Benadryl',
  'Calpol',
  "Children's Advil",
  "Children's Tylenol",
  'Claritin Syrup',
  'Fluzone',
  'Gripe water',
  'Motrin',
  'Nurofen',
  'Panadol',
  'Pedialyte',
]

export const allParentMedicineNamez: readonly string[] = ['Advil', 'Stool Softener', 'Tylenol']
export const allParentSymptomz: readonly string[] = ['Constipation', 'Headache']

export const allPregnancyMedicineNamez: readonly string[] = [...allParentMedicineNamez, 'Antacids', 'Allergy']
export const allPregnancySymptomz: readonly string[] = [
  ...allParentSymptomz,
  'Nausea',
  'Vomiting',
  'Heartburn',
  'Fatigue',
  'Bloating / Gas',
  'Back Pain',
  'Breast Tenderness',
  'Frequent Urination',
  'Edema / Swelling',
  'Round Ligament Pain',
]

export const allRoutineNamez: readonly string[] = [...Routine.allKeyz]

/** Infant formulas, for the bottle's formula name. */
export const allFormulaNamez: readonly string[] = [
  'Aptamil',
  'Bobbie Organic',
  'Bobbie Organic Gentle',
  'Bobbie Organic Whole Milk',
  'Bobbie Whole Milk',
  'Bubs Essential',
  'Bubs Goat Milk',
  'Bubs Grass Fed',
  'ByHeart',
  'Cow & Gate',
  "Earth's Best Organic Dairy",
  "Earth's Best Organic Sensitivity",
  'Elecare',
  'Enfamil',
  'Enfamil A+',
  'Enfamil AR',
  'Enfamil Enspire',
  'Enfamil Gentlease',
  'Enfamil Neuropro',
  'Enfamil Nutramigen',
  'Enfamil Reguline',
  'Gerber Good Start Gentle',
  'Gerber Good Start Soothe',
  'Hipp',
  'Holle',
  'Kabrita',
  'Karicare',
  'Kendamil',
  'Kendamil Goat',
  'Kendamil Organic',
  'Kirkland',
  'Kirkland ProCare',
  'Organic Infant Formula',
  'Nan',
  'Nan Optimal Pro',
  'Nan Pro',
  'Nan Supreme Pro',
  'Neocate',
  'Nutrilon',
  'Pepticate',
  'Puramino',
  'Similac',
  'Similac 360 Total Care',
  'Similac 360 Total Care Sensitive',
  'Similac Advanced',
  'Similac Alimentum',
  'Similac NeoSure',
  'Similac Pro-Sensitive Non-GMO',
  'Similac Pro-Total Comfort',
  'Similac Sensitive',
  'Similac Soy Isomil',
  'Similac Total Comfort',
]
