// No caller in the app.
import { withoutAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';
import { cannabisProducts } from './products';

export interface DemoManifestItem {
  readonly barcode: string;
  readonly productName: string;
  readonly expectedQuantity: number;
  readonly uom: 'each';
  readonly verified: boolean;
  /**
   * Absent until the item is counted. A count of 0 is a count like any other.
   */
  readonly actualQuantity?: number;
  readonly varianceReason?: string;
}

/** A simulated transfer of cannabis to the dispensary. */
export interface DemoManifest {
  readonly id: string;
  readonly tradeName: string;
  readonly originLicense: string;
  readonly destinationLicense: string;
  readonly transferDate: string;
  readonly driverName: string;
  readonly vehicle: string;
  /**
   * Starts as 'AVAILABLE'. Each count works it out anew from the items, and only `acceptManifest`
   * sets 'ACCEPTED'.
   */
  readonly status: 'AVAILABLE' | 'UNDER_REVIEW' | 'VERIFIED' | 'ACCEPTED';
  readonly audit: readonly { readonly at: number; readonly action: string }[];
  readonly items: readonly DemoManifestItem[];
}

export interface ManifestCount {
  readonly barcode: string;
  readonly actualQuantity: number;
  readonly varianceReason?: string;
}

/** Of the first products, in their order. */
const EXPECTED_QUANTITIES = [6, 4, 10];

export function createDemoManifest(at = device.clock.now()): DemoManifest {
  return {
    id: 'DEMO-MANIFEST-2026-0711',
    tradeName: 'Brivel Cannabis',
    originLicense: 'DEMO-ORIGIN-0001',
    destinationLicense: 'DEMO-DEST-0001',
    transferDate: new Date(at).toISOString(),
    driverName: 'Demo Driver',
    vehicle: 'Demo Van · DEMO-01',
    status: 'AVAILABLE',
    audit: [{ at, action: 'Manifest obtained from simulated BioTrack service' }],
    items: cannabisProducts.flatMap(({ barcode, name }, index): DemoManifestItem[] => {
      // Goes by position, so the first product expects 6. From the fourth on there is no quantity,
      // and the empty array makes `flatMap` leave the product out.
      const expectedQuantity = EXPECTED_QUANTITIES[index];
      return expectedQuantity ? [{ barcode, productName: name, expectedQuantity, uom: 'each', verified: false }] : [];
    }),
  };
}

/**
 * A later count of the same item replaces the earlier one, reason included: without a new reason,
 * `undefined` overrides the one that the spread brought in.
 */
export function verifyManifestItem(manifest: DemoManifest, count: ManifestCount, at: number): DemoManifest {
  const { barcode, actualQuantity, varianceReason } = count;
  const items = manifest.items.map((item) =>
    item.barcode === barcode ? withoutAbsent({ ...item, actualQuantity, varianceReason, verified: true }) : item,
  );
  // Tells only that everything was counted, not that it matches. With two of three items counted
  // it is 'UNDER_REVIEW'; a third count of 9 against 10 makes it 'VERIFIED', although
  // `acceptManifest` still refuses.
  const status = items.every((item) => item.verified) ? 'VERIFIED' : 'UNDER_REVIEW';
  return { ...manifest, items, status, audit: [...manifest.audit, { at, action: `Verified ${barcode}` }] };
}

/** Null until every item has been counted and every difference explained. */
export function acceptManifest(manifest: DemoManifest, at: number): DemoManifest | null {
  // A difference needs a reason that isn't empty; a count that matches needs none.
  const isSettled = (item: DemoManifestItem) =>
    item.verified && (item.actualQuantity === item.expectedQuantity || Boolean(item.varianceReason));
  if (!manifest.items.every(isSettled)) return null;
  return { ...manifest, status: 'ACCEPTED', audit: [...manifest.audit, { at, action: 'Manifest accepted in demo' }] };
}
