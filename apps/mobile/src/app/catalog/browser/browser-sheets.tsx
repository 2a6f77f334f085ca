import { useStore } from '@brivel/core';
import { memo } from 'react';
import { BulkCannabisProductEditor } from '../bulk-edit/bulk-cannabis-product-editor';
import { ProductActionsModal } from '../product-actions/product-actions-modal';
import { ProductAvailabilityModal } from '../product-actions/product-availability-modal';
import { QuickPriceModal } from '../product-actions/quick-price-modal';
import type { BrowserFlow, OpenSheet } from './browser-flow';

interface BrowserSheetsProps {
  readonly flow: BrowserFlow;
  readonly storeId: number | null;
  readonly menuId: number | null;
  readonly offersMove: boolean;
  readonly offersEdit: boolean;
  readonly offersLabel: boolean;
}

export const BrowserSheets = memo(function BrowserSheets(props: BrowserSheetsProps) {
  const { flow, storeId, menuId, offersMove, offersEdit, offersLabel } = props;
  const { sheet, movingStock, stockMoveError, selection, isBulkEditorOpen } = useStore(flow, (whole) => whole);
  const productOf = (kind: OpenSheet['kind']) => (sheet?.kind === kind ? sheet.product : null);
  return (
    <>
      <ProductActionsModal
        product={productOf('actions')}
        movingStock={movingStock}
        stockMoveError={stockMoveError}
        onMoveStock={offersMove ? flow.moveStock : undefined}
        onEditProduct={offersEdit ? flow.editProduct : undefined}
        onPrintLabel={offersLabel ? flow.printLabel : undefined}
        onOpenAvailability={flow.openAvailability}
        onOpenQuickPrice={flow.openQuickPrice}
        onClose={flow.closeActions}
      />
      <ProductAvailabilityModal
        product={productOf('availability')}
        onApply={flow.applyAvailability}
        onMakeAvailable={flow.makeAvailable}
        onClose={flow.closeSheet}
      />
      <QuickPriceModal product={productOf('quick-price')} onAdd={flow.addWithPrice} onClose={flow.closeSheet} />
      <BulkCannabisProductEditor
        visible={isBulkEditorOpen}
        productIds={[...selection]}
        storeId={storeId}
        menuId={menuId}
        onClose={flow.closeBulkEditor}
        onSaved={flow.finishBulkEdit}
      />
    </>
  );
});
