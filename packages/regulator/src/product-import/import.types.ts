import type { RldPendingSetupItem } from '@brivel/api';
import type { StockRoom } from '@brivel/records';

export interface StoreMenu {
  readonly storeId: number;
  readonly menuId: number;
}

/** One regulator record, chosen to become a product. */
export interface RldImportSelection {
  readonly inventoryId: number;
  readonly categoryId: number;
  readonly productName: string;
  readonly acceptWithoutPrice: true;
  readonly stockRoom: StockRoom;
  readonly source: RldPendingSetupItem;
}

export interface RldImportInput extends StoreMenu {
  readonly selections: readonly RldImportSelection[];
}

export interface RldImportFailure {
  readonly inventoryId: number;
  readonly productName: string;
  readonly message: string;
}

export interface RldImportJob extends StoreMenu {
  readonly scope: string;
  readonly phase: 'importing' | 'refreshing' | 'complete' | 'error';
  readonly total: number;
  /** Set up or failed. Like `succeeded`, it includes what earlier runs of the job set up. */
  readonly processed: number;
  readonly succeeded: number;
  /** Set up under another name than the regulator's. */
  readonly renamed: number;
  readonly failures: readonly RldImportFailure[];
  /** Empty while importing. */
  readonly message: string;
  readonly dismissed: boolean;
}

/** `assertScope` fails once the session in which the job began has ended. */
export interface RldProductImporterHooks {
  readonly getScope: () => string;
  readonly importProduct: (
    job: RldImportInput,
    selection: RldImportSelection,
    assertScope: () => void,
  ) => Promise<void>;
  /** Gets only the selections that were set up. */
  readonly refresh: (job: RldImportInput, assertScope: () => void) => Promise<{ readonly deactivatedCount: number }>;
  readonly notify: (job: RldImportJob) => void;
  readonly invalidate: (storeId: number) => void;
  /** May answer a release, which is called when the run ends. */
  readonly prepare?: (job: RldImportInput, assertScope: () => void) => Promise<(() => void) | undefined>;
}

/** What a discovery found. */
export interface RldImportReview extends StoreMenu {
  readonly scope: string;
  /** 0 while loading and after a failure. */
  readonly categoryId: number;
  readonly rows: readonly RldPendingSetupItem[];
  /** The workspace is shown. */
  readonly open: boolean;
  readonly loading: boolean;
  readonly error: string | null;
}
