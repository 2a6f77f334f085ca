/*
 * Builds the settings that a demo business starts with and hands them out through `settingsOf`.
 * The constant tables hold the seed, and most of their rows are turned into records whose ids
 * follow their position, starting at 1. The business type changes the excise tax and the printers'
 * tenant, while the check-ins are taken from the state's first guests. Route handlers change the
 * returned record in place, so they depend on getting the same one back for the same state.
 * Records added later take their id from the state's counter through `nextSettingsId`.
 */
import type { DemoBusinessType } from '@brivel/core';
import type { UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { demoTenantName, type LocalDemoState, MINUTE_MS, sideTable } from '../commerce/state';

/** The rows are open records: whatever a request sends is merged into them. */
export interface LocalDemoSettings {
  readonly configurations: UnknownRecord[];
  /**
   * Not readonly, because deleting a printer assigns a filtered array. Read it from the settings
   * each time rather than keeping a reference to the old array.
   */
  printers: UnknownRecord[];
  readonly cannabis: UnknownRecord[];
  /** The items of food-prep labels. */
  readonly prep: UnknownRecord[];
  checkIns: UnknownRecord[];
}

const FOOD_PREP_LABELS = {
  plain: { labelSize: '2x3', labelTextSize: 'normal' },
  foodPrep: { labelSize: '2x3', labelTextSize: 'large' },
};

/**
 * Values are text even where they look like numbers or flags. The order matters, since ids are
 * given by position: 'Excise Tax' is second and so gets id 2.
 */
function configurationRows(businessType: DemoBusinessType): [parameter: string, value: string][] {
  return [
    ['Tax', '8.25'],
    ['Excise Tax', businessType === 'cannabis' ? '12' : '0'],
    ['initialCash', '200'],
    ['cardPrice', '0'],
    ['cashRoundingEnabled', '0'],
    ['requireCustomerNameForTableOrders', '0'],
    ['carryOverOpenOrders', '1'],
    ['closeoutReportPrintingEnabled', '1'],
    ['popularProductSort', '0'],
    ['payFromQrOnUnpaidReceipt', '0'],
    ['foodPrepDefaultShelfLifeDays', '7'],
    ['foodPrepLabelSettingsV1', JSON.stringify(FOOD_PREP_LABELS)],
    ['loyaltyReceiptPromotionEnabled', '0'],
    ['mobileBiometricEnabled', '0'],
    ['labelSize', '2x3'],
    ['labelTextSize', 'normal'],
  ];
}

/**
 * Order sets the ids here too: 'taxIncluded' is the fifth row and gets id 5.
 */
const CANNABIS_ROWS = [
  ['labelSize', '2x3'],
  ['labelTextSize', 'normal'],
  ['labelPrintType', 'normal'],
  ['cannabisRetailLicenseNumber', 'DEMO-RETAIL-LICENSE-0001'],
  ['taxIncluded', 'false'],
  ['locationId', 'DEMO-RETAIL'],
  ['anonymousGuest', 'true'],
] as const;

const PREP_ROWS = [
  ['Salsa Roja', 7],
  ['Salsa Verde', 7],
  ['Carne Asada', 3],
] as const;

const RECEIPT_PRINTER = { printerType: 'Receipt Printer', brand: 'Epson', rawProtocol: 'escpos' };
const LABEL_PRINTER = { printerType: 'Label Printer', brand: 'Zebra' };

/**
 * The ids are numbers, and printers are looked up with strict equality, so an id written as text
 * would not be found.
 */
const PRINTER_ROWS = [
  { id: 1, deviceName: 'Demo Receipt Printer', ...RECEIPT_PRINTER, isDefault: true, isKitchenPrinter: false },
  { id: 2, deviceName: 'Demo Label Printer', ...LABEL_PRINTER, isDefault: false, isKitchenPrinter: false },
  { id: 3, deviceName: 'Demo Kitchen Printer', ...RECEIPT_PRINTER, isDefault: false, isKitchenPrinter: true },
];

function simulatedPrinters(businessType: DemoBusinessType): UnknownRecord[] {
  // Each printer is a new object. Later writes are merged into it with `Object.assign`, which
  // would otherwise change the shared rows for every other demo state.
  return PRINTER_ROWS.map((row) => ({
    ...row,
    name: row.deviceName,
    displayName: row.deviceName,
    stationId: 1,
    connectionType: 'WiFi',
    connected: true,
    status: 'ACTIVE',
    // Reserved for documentation: no real printer has it.
    ipAddress: '192.0.2.10',
    port: 9100,
    tenant: demoTenantName(businessType),
    serialNumber: `LOCAL-DEMO-${row.id}`,
    description: 'Simulated device',
    useForBothReceiptAndKitchen: false,
    autoPrintReceiptAfterSale: false,
    openCashDrawerWithReceipt: false,
    kitchenPrintColorEnabled: false,
  }));
}

export const settingsOf = sideTable(({ businessType, guests }): LocalDemoSettings => {
  // Read once, so that all seeded times are relative to one instant: the two check-ins began 10
  // and 20 minutes before it. Each check-in's `userModel` is the guest object itself, not a copy.
  const now = device.clock.now();
  return {
    configurations: configurationRows(businessType).map(([parameter, value], index) => ({
      id: index + 1,
      parameter,
      value,
      storeId: 1,
    })),
    printers: simulatedPrinters(businessType),
    cannabis: CANNABIS_ROWS.map(([name, value], index) => ({ id: index + 1, name, value, storeId: 1 })),
    prep: PREP_ROWS.map(([itemName, shelfLifeDays], index) => ({
      id: index + 1,
      itemName,
      shelfLifeDays,
      createdDate: now,
      modifiedDate: now,
    })),
    checkIns: guests.slice(0, 2).map((guest, index) => ({
      id: index + 1,
      userId: guest.id,
      userModel: guest,
      storeId: 1,
      checkInTime: now - (index + 1) * 10 * MINUTE_MS,
      checkOutTime: null,
      tableNumber: String(index + 1),
      createdDate: now,
    })),
  };
});

/** Unlike `takeId` this advances the counter first, so another collection may get the same id. */
export function nextSettingsId(state: LocalDemoState): number {
  // With the counter at 50 this returns 51 and leaves 51 behind, so a caller can foretell the next
  // id as `nextId + 1`.
  return ++state.nextId;
}
