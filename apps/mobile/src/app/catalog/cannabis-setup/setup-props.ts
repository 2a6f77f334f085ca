import type { ProductDetail } from '@brivel/records';
import type { SheetStep } from '../product-sheet/sheet-props';

export interface RldSetupNeeds {
  readonly needsPrice: boolean;
  /** The manufacturer, and the quantity and unit of one package. */
  readonly needsDetails: boolean;
  readonly needsTag: boolean;
}

export interface RldProductSetupModalProps extends RldSetupNeeds {
  readonly product: ProductDetail;
  readonly storeId: number | null;
  /** The details are saved, and the product is not made ready for a sale. */
  readonly editOnly?: boolean;
  readonly bundleStep?: SheetStep | null;
  /** Shown while the sheet has no error of its own. */
  readonly externalError?: string | null;
  readonly onClose: () => void;
  /** The form stays locked until a promise that it answers has settled. */
  readonly onSaved: (product: ProductDetail) => unknown;
}
