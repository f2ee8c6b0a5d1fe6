/*
 * Lists the vaccines by name, with a description where there is one, and turns the table into an
 * enumeration through `toEnum`.
 */
import { EnumItem } from '~/util/enum'
import { toEnum } from './iconEnum'

/**
 * `declare` emits no field, so nothing resets `desc` after the base constructor has run. It is
 * undefined for 'COVID-19', and IIV and LAIV share one text, so only the key identifies a vaccine.
 */
class VaccineItem extends EnumItem {
  /** What it protects against. */
  declare readonly desc?: string
}

/** The vaccines on offer. The key is the name shown and stored. */
export const Vaccine = toEnum(
  {
    BCG: { desc: 'Bacille Calmette-Guérin (tuberculosis)' },
    'COVID-19': {},
    DTaP: { desc: 'Diphtheria, tetanus & whooping cough (pertussis)' },
    HepA: { desc: 'Hepatitis A' },
    HepB: { desc: 'Hepatitis B' },
    Hib: { desc: 'Haemophilus influenzae type b' },
    HPV: { desc: 'Human papillomavirus' },
    IIV: { desc: 'Flu (influenza)' },
    IPV: { desc: 'Polio' },
    LAIV: { desc: 'Flu (influenza)' },
    MenACWY: { desc: 'Meningococcal' },
    MenB: { desc: 'Meningococcal B' },
    MMR: { desc: 'Measles, mumps & rubella' },
    PCV13: { desc: 'Pneumococcal conjugate' },
    PPSV: { desc: 'Pneumococcal polysaccharide' },
    RV: { desc: 'Rotavirus' },
    Tdap: { desc: 'Tetanus, diphtheria, & acellular pertussis' },
    VAR: { desc: 'Chickenpox (varicella)' },
    'Vitamin K': {},
  },
  VaccineItem,
)
