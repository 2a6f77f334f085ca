/**
 * Holds the raw figures of the dispensary's products: eleven that are set up under the state's
 * rules, and five that are still waiting. The catalog module turns the rows into entries and
 * numbers them by position, the regulated rows first. Inserting or moving a row therefore shifts
 * the ids after it, along with the barcodes, lot numbers and seeded sales that depend on them. The
 * type names double as category names, and categories are numbered in the order in which a type
 * first appears.
 */
const FLOWER = 'Cannabis Packaged';
const PRE_ROLL = 'Pre-Rolls Packaged';
const VAPORIZER = 'Concentrate (Volatile Solvent) Vaporizer Packaged';
/**
 * Rows of this type carry no concentrate flag, so they count towards the flower figure in spite of
 * the name.
 */
const INFUSED = 'Infused Pre-Rolls (Volatile Solvent) Packaged';
/**
 * The one type here whose row has no pack, which makes its sale unit the gram.
 */
const DELI = 'Deli Style Cannabis';

/**
 * One row has to be consistent in itself, because nothing recalculates its figures. The pack's THC
 * is the milligrams per gram times the grams: 916.3 × 2 = 1832.6 for a vaporizer, and 882.73 ×
 * 1.21 = 1068.1 for the infused pre-roll, after rounding.
 */
export interface RegulatedRow {
  readonly name: string;
  readonly strain: string;
  readonly producer: string;
  /** The regulator's product type, which is also the category. */
  readonly type: string;
  /**
   * For one package, or for one gram where there is no pack. Adult and medical unit prices both
   * come from it.
   */
  readonly price: number;
  readonly thcPercent: number;
  /**
   * About ten times the percentage, but stated separately since the two are rounded apart: 24.5
   * percent stands beside 244.99.
   */
  readonly thcMgPerGram: number;
  /** Absent for what is sold by the gram. */
  readonly pack?: { readonly grams: number; readonly thcMg: number };
  /**
   * Moves the counted grams from flower to concentrate and fills in the medical THC milligrams
   * from the pack. Without it a 2 gram vaporizer would count as 2 grams of flower.
   */
  readonly concentrate?: boolean;
  /** What one package counts as flower, where the regulator's figure is not the package's weight. */
  readonly countedGrams?: number;
  /**
   * Copied to the record as the default label weight whenever it is defined. It is text and does
   * not enter the gram counts.
   */
  readonly labelWeight?: string;
  /**
   * When set, the type text also serves as the product's description; otherwise the description is
   * left empty.
   */
  readonly describedByType?: boolean;
}

// prettier-ignore
export const REGULATED_ROWS: readonly RegulatedRow[] = [
  { name: 'Mesa Sunrise 1g', strain: 'Mesa Sunrise', producer: 'Dry Wash Farms', type: FLOWER,
    price: 7, thcPercent: 24.5, thcMgPerGram: 244.99, pack: { grams: 1, thcMg: 244.99 } },
  { name: 'Juniper Dusk 1g', strain: 'Juniper Dusk', producer: 'Dry Wash Farms', type: FLOWER,
    price: 7, thcPercent: 29.86, thcMgPerGram: 298.6, pack: { grams: 1, thcMg: 298.6 } },
  { name: 'Yucca Bloom 1g', strain: 'Yucca Bloom', producer: 'Quiet Acequia Gardens', type: FLOWER,
    price: 10, thcPercent: 21.1, thcMgPerGram: 211, pack: { grams: 1, thcMg: 211 },
    labelWeight: '1', describedByType: true },
  { name: 'Trailhead Pre-Roll 1g', strain: 'Mixed', producer: 'Dry Wash Farms', type: PRE_ROLL,
    price: 7, thcPercent: 29.98, thcMgPerGram: 299.82, pack: { grams: 1, thcMg: 299.82 } },
  { name: 'Prickly Pear Vape 2g', strain: 'Mixed', producer: 'Lantern Butte Extracts', type: VAPORIZER,
    price: 60, thcPercent: 91.63, thcMgPerGram: 916.3, pack: { grams: 2, thcMg: 1832.6 },
    concentrate: true, labelWeight: '' },
  { name: 'Canyon Citrus Vape 2g', strain: 'Mixed', producer: 'Lantern Butte Extracts', type: VAPORIZER,
    price: 60, thcPercent: 91.63, thcMgPerGram: 916.3, pack: { grams: 2, thcMg: 1832.6 },
    concentrate: true },
  { name: 'Adobe Moon 1g', strain: 'Adobe Moon', producer: 'Dry Wash Farms', type: FLOWER,
    price: 7, thcPercent: 29.44, thcMgPerGram: 294.43, pack: { grams: 1, thcMg: 294.43 } },
  { name: 'Monsoon Mint 1g', strain: 'Monsoon Mint', producer: 'Dry Wash Farms', type: FLOWER,
    price: 7, thcPercent: 30.95, thcMgPerGram: 309.49, pack: { grams: 1, thcMg: 309.49 },
    describedByType: true },
  { name: 'Cottonwood Drift 1g', strain: 'Cottonwood Drift', producer: 'Quiet Acequia Gardens', type: FLOWER,
    price: 10, thcPercent: 19.5, thcMgPerGram: 195, pack: { grams: 1, thcMg: 195 },
    labelWeight: '1', describedByType: true },
  { name: 'Ember Infused Pre-Roll', strain: 'Mixed', producer: 'Lantern Butte Extracts', type: INFUSED,
    price: 25, thcPercent: 88.27, thcMgPerGram: 882.73, pack: { grams: 1.21, thcMg: 1068.1 },
    countedGrams: 1.210000038, labelWeight: '1.5', describedByType: true },
  { name: 'Arroyo Sage by the Gram', strain: 'Arroyo Sage', producer: 'Quiet Acequia Gardens', type: DELI,
    price: 10, thcPercent: 23.46, thcMgPerGram: 234.57,
    describedByType: true },
];

/** Regulator inventory that has arrived but is not set up as products yet. */
export const AWAITING_SETUP_ROWS: readonly { readonly name: string; readonly price: number }[] = [
  { name: 'Gypsum Frost 1g', price: 8 },
  { name: 'Roadrunner Haze 1g', price: 9 },
  { name: 'Pecan Grove 3.5g', price: 28 },
  { name: 'Turquoise Trail 3.5g', price: 30 },
  { name: 'Lava Field 7g', price: 52 },
];
