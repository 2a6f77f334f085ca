import type { LicenseData } from '@brivel/records';

/** Where a caller that stores the hand-off keeps it. Not used in the app. */
export const GUEST_SCAN_STORAGE_KEY = 'brivel_guest_scan_bridge';

const HANDED_ON = [
  'licenseNumber',
  'firstName',
  'middleName',
  'lastName',
  'dateOfBirth',
  'expirationDate',
  'issueDate',
  'sex',
  'heightInches',
  'eyeColor',
  'hairColor',
  'documentDiscriminator',
  'street',
  'street2',
  'city',
  'state',
  'postalCode',
  'country',
] as const satisfies readonly (keyof LicenseData)[];

/** What a scan hands to the guest form. */
export interface GuestScanBridge {
  readonly isScanned: true;
  readonly scannedData: Pick<LicenseData, (typeof HANDED_ON)[number]>;
  /** An existing guest is to be updated. */
  readonly isUpdate?: boolean;
  /** The register opens again after the save. */
  readonly returnToPos?: boolean;
  readonly reviewReason?: string;
}

export function licenseDataToScanBridge(data: LicenseData): GuestScanBridge {
  const present = HANDED_ON.filter((field) => data[field] !== undefined);
  return { isScanned: true, scannedData: Object.fromEntries(present.map((field) => [field, data[field]])) };
}
