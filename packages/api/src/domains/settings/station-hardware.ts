import { recordsIn, statedNumber, textOf } from '@brivel/core/values';
import type { StationPrinterRecord } from '@brivel/records';
import { redactDiagnosticPayload } from '../../client';
import { Endpoint, type Id } from '../../paths';
import { operations, type RequestBody, type ServiceCalls, STAFF_WAITS, staffMutation } from '../support';

const FOOD_PREP_LABEL_ITEMS = 'food-prep-labels/items';

/** A register's network scale, as it is saved. */
export interface StationScale {
  readonly configured: boolean;
  readonly storeId: number;
  readonly stationId: Id;
  readonly name: string;
  readonly host: string;
  readonly port: number;
  readonly model: string;
  /** Only stable readings may be committed. */
  readonly lockMode: boolean;
}

/** Unread: the device's copy has the same form, and `normalizeMobileScaleConfig` reads both. */
type StationScaleReply = Partial<Record<keyof StationScale, unknown>> | null | undefined;

/** How long one prepared item keeps. */
export interface FoodPrepItemDefault {
  readonly itemName: string;
  readonly shelfLifeDays: number;
}

/** An item without a readable shelf life is left out, so that its label gets the business's default. */
export function readFoodPrepItemDefaults(reply: unknown): FoodPrepItemDefault[] {
  return recordsIn(reply).flatMap((item) => {
    const shelfLifeDays = statedNumber(item.shelfLifeDays);
    return shelfLifeDays === null ? [] : [{ itemName: textOf(item.itemName), shelfLifeDays }];
  });
}

export function stationHardwareOperations(api: ServiceCalls) {
  return operations({
    fetchPrintersForStation: (stationId: Id) => api.get<StationPrinterRecord[]>(Endpoint.PRINTER_BY_STATION(stationId)),
    createPrinterRecord: (printer: RequestBody) => api.post(Endpoint.PRINTER_UPSERT, printer),
    updatePrinterRecord: (printer: RequestBody) => api.put(Endpoint.PRINTER_UPSERT, printer),
    patchPrinterStatus: (printerId: Id, status: string, reason?: string | null) =>
      api.patch(Endpoint.PRINTER_PATCH_STATUS(printerId), { status, reason }),
    patchPrinterConnectionStatus: (printerId: Id, connected?: boolean | null) =>
      api.patch(Endpoint.PRINTER_PATCH_STATUS(printerId), { status: connected ? 'ACTIVE' : 'DISCONNECTED' }),
    reportPrinterAvailability: (printerId: Id, reachable: boolean, reason?: string | null) =>
      api.post(Endpoint.PRINTER_AVAILABILITY(printerId), { reachable, reason }),
    /** Every kind of failure report goes this way, not only a printer's. */
    reportPrinterFailure: (report: RequestBody) =>
      api.post(Endpoint.PRINTER_FAILURE_REPORT, redactDiagnosticPayload(report)),
    deletePrinterRecord: (printerId: Id) => api.delete(Endpoint.PRINTER_DELETE(printerId)),

    fetchScaleForStation: (stationId: Id) => api.get<StationScaleReply>(Endpoint.SCALE_BY_STATION(stationId)),
    saveScaleForStation: (stationId: Id, scale: StationScale) =>
      api.put<StationScaleReply>(Endpoint.SCALE_BY_STATION(stationId), scale, STAFF_WAITS),
    deleteScaleForStation: (stationId: Id) => api.delete(Endpoint.SCALE_BY_STATION(stationId), STAFF_WAITS),

    fetchFoodPrepLabelItems: () => api.get(FOOD_PREP_LABEL_ITEMS),
    saveFoodPrepLabelItem: (item: FoodPrepItemDefault) =>
      api.put(FOOD_PREP_LABEL_ITEMS, item, staffMutation('saveFoodPrepLabelItem')),
  });
}
