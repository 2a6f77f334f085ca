import type { HostedReceiptDocument } from '../hosted-receipts/hosted-document';
import type { NativePrinterTarget } from '../settings/printer.types';

/** What a receipt needs to know of the store. The register's start data is one. */
export interface ReceiptStoreSnapshot {
  readonly restaurantName?: string | null;
  readonly businessType?: string | null;
  readonly dirazeruDivudUrl?: string | null;
  readonly customerAccountSetupUrl?: string | null;
  readonly storeContext?: {
    readonly id?: number | null;
    readonly name?: string | null;
    readonly address?: string | null;
    /** A percent when above 1, else a fraction. */
    readonly taxRate?: number | null;
    /** A percent when above 1, else a fraction. */
    readonly exciseTaxRate?: number | null;
    readonly taxIncluded?: boolean;
  } | null;
}

export interface CustomerReceiptPrintRequest {
  /** Negative for an order kept on the device. */
  readonly orderId: number;
  readonly snapshot: ReceiptStoreSnapshot;
  /** Print even though this order's receipt has printed. */
  readonly forceReprint?: boolean;
  /** It opens only when the drawer setting is on or a printer is named, and once for each order. */
  readonly openDrawer?: boolean;
  /** The hosted register's request id. */
  readonly diagnosticId?: string;
  readonly rendered?: HostedReceiptDocument | null;
  readonly printerTarget?: NativePrinterTarget | null;
  /** An order in the service's form, printed in place of the stored one; its tax is taken as it stands. */
  readonly receiptOrder?: object | null;
  /** Names the caller in failure reports. */
  readonly source?: string;
}
