import type { ProductSheetFlow } from './product-sheet-flow';
import type { SheetFacts } from './sheet-facts';
import type { SheetState } from './sheet-state';

/** What a part of the sheet gets once there is a product. */
export interface SheetView {
  readonly flow: ProductSheetFlow;
  readonly state: SheetState;
  readonly facts: SheetFacts;
}
