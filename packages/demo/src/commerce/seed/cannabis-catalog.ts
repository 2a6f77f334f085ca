/*
 * Builds the dispensary's product list from two tables of plain rows. A regulated row becomes an
 * entry with a full cannabis record and a compliance profile, while a row awaiting setup becomes
 * an entry whose record is null. Ids follow position and are baked into the identifiers of each
 * record, so the seeding that reads this list has to count it the same way. The list is made once,
 * when the module loads, and therefore holds no dates; those are added for each state at seeding
 * time.
 */
import type { CannabisComplianceProfile, CannabisRecord } from '@brivel/records';
import { AWAITING_SETUP_ROWS, REGULATED_ROWS, type RegulatedRow } from './cannabis-rows';

export interface DemoCannabisEntry {
  readonly name: string;
  readonly description: string;
  readonly price: number;
  readonly categoryName: string;
  readonly soldByWeight: boolean;
  /**
   * A row with a pack is sold as 'pkg', a row without one by 'g'. Entries awaiting setup are 'pkg'
   * too.
   */
  readonly saleUnit: 'pkg' | 'g';
  /** Null while the inventory awaits its setup. */
  readonly productCannabisModel: Readonly<CannabisRecord> | null;
}

/** "RLD:" marks a profile as the regulator's own, so the register sells the product without preparing it first. */
export const DEMO_METADATA_VERSION = 'RLD:LOCAL_DEMO:bright-resin-v1';

export const DEMO_LOCATION_ID = '99001';
/**
 * The regulator's figure, the store's figure and the seeded product's own quantity all start from
 * this number, so they agree.
 */
export const DEMO_CANNABIS_STOCK = 36;

/** How the regulator knows a product's inventory, set up or not. */
export function regulatorInventory(productId: number) {
  // Derived from the product id alone, so product 12 gets 990000012 on every call. That lets the
  // seeding ask again for a product that has no record yet and get matching identifiers.
  const rldInventoryId = 990_000_000 + productId;
  return {
    productId,
    rldInventoryId,
    providerInventoryId: String(rldInventoryId),
    barcodeId: `DEMO-RLD-${productId}`,
    rldBarCode: `DEMO-RLD-${productId}`,
    locationId: DEMO_LOCATION_ID,
    rldRoomType: 'retail',
    inventoryMarket: 'DUAL',
    rldMedicalOnly: false,
    rldAvailableQuantity: DEMO_CANNABIS_STOCK,
    storeAvailableQuantity: DEMO_CANNABIS_STOCK,
  };
}

function profileOf(row: RegulatedRow, providerInventoryId: string): CannabisComplianceProfile {
  // The regulator's counted figure wins over the package weight, and a row with neither counts as
  // 1 gram per unit. The infused pre-roll thus counts 1.210000038, a vaporizer its pack's 2, and
  // the row sold by the gram 1.
  const grams = row.countedGrams ?? row.pack?.grams ?? 1;
  // The grams go to flower or to concentrate, not to both. A 2 gram vaporizer gives 0 flower and 2
  // concentrate, and its 1832.6 mg become the medical derived THC.
  const flowerGrams = row.concentrate ? 0 : grams;
  return {
    providerInventoryId,
    inventoryMarket: 'DUAL',
    metadataVersion: DEMO_METADATA_VERSION,
    adultFlowerGrams: flowerGrams,
    adultConcentrateGrams: row.concentrate ? grams : 0,
    adultEdibleThcMg: 0,
    immaturePlantCount: 0,
    medicalFlowerGrams: flowerGrams,
    medicalDerivedThcMg: row.concentrate ? (row.pack?.thcMg ?? 0) : 0,
    adultUnitPrice: row.price,
    medicalUnitPrice: row.price,
  };
}

/**
 * The package members and the label weight are spread in conditionally, so a row without them
 * yields a record that lacks those keys instead of holding undefined. Whole-number quantities are
 * required exactly when there is a pack.
 */
function regulatedEntry(row: RegulatedRow, productId: number): DemoCannabisEntry {
  const { name, strain, type, pack } = row;
  const inventory = regulatorInventory(productId);
  const saleUnit = pack ? 'pkg' : 'g';
  return {
    name,
    description: row.describedByType ? type : '',
    price: row.price,
    categoryName: type,
    soldByWeight: false,
    saleUnit,
    productCannabisModel: {
      ...inventory,
      effects: ['Calm'],
      strain,
      rldStrainName: strain,
      uom: 'g',
      manufacturer: row.producer,
      type,
      rldProductType: type,
      rldProductName: name,
      rldSaleUnit: saleUnit,
      ...(pack && {
        rldPackageContentUnit: 'g',
        rldPackageContentQuantity: pack.grams,
        rldTotalThcMgPerPackage: pack.thcMg,
        rldDelta9ThcMgPerPackage: pack.thcMg,
      }),
      ...(row.labelWeight !== undefined && { defaultLabelWeight: row.labelWeight }),
      cannabisQuantity: pack?.grams ?? 2,
      thc: row.thcPercent,
      rldTotalThcPercent: row.thcPercent,
      rldDelta9ThcPercent: row.thcPercent,
      rldTotalThcMgPerGram: row.thcMgPerGram,
      rldDelta9ThcMgPerGram: row.thcMgPerGram,
      lotNumber: `DEMO-LOT-${productId}`,
      metadataVersion: DEMO_METADATA_VERSION,
      medicalOnly: false,
      remainingQuantity: DEMO_CANNABIS_STOCK,
      rldQuantityMustBeWholeNumber: pack !== undefined,
      complianceProfile: profileOf(row, inventory.providerInventoryId),
    },
  };
}

function entryAwaitingSetup({ name, price }: { name: string; price: number }): DemoCannabisEntry {
  return {
    name,
    description: '',
    price,
    categoryName: 'RLD',
    soldByWeight: false,
    saleUnit: 'pkg',
    productCannabisModel: null,
  };
}

/** The dispensary's products. An entry's position, counting from 1, is its product id. */
export const localDemoCannabisCatalog: readonly DemoCannabisEntry[] = [
  ...REGULATED_ROWS.map((row, index) => regulatedEntry(row, index + 1)),
  ...AWAITING_SETUP_ROWS.map(entryAwaitingSetup),
];
