import { canEditCatalog, type CannabisCatalogView } from '@brivel/catalog';
import { useStore } from '@brivel/core';
import {
  isCannabisBusiness,
  POS_CATEGORY_NEEDS_PRICE,
  POS_VIRTUAL_CATEGORY_KEYPAD,
  POS_VIRTUAL_CATEGORY_PACK_DEALS,
} from '@brivel/sale-rules';
import { space, useLayout, useTypingIn } from '@brivel/ui';
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { ProductBrowser } from '../../catalog';
import { useRegisterFields } from '../sale-register';
import { CategoryTabs } from '../shelf/category-tabs';
import { KeypadPanel } from '../shelf/keypad-panel';
import { PackDealPanel } from '../shelf/pack-deal-panel';
import { useMobileCatalogView } from '../shelf/use-mobile-catalog-view';
import { useCashierSession } from '../use-cashier-session';
import { PayBar } from './pay-bar';
import type { OfSale } from './sale-screen-flow';
import { Refusal } from './status-lines';

const CATEGORY_COLUMN_WIDTH = 180;

export const CatalogPane = memo(function CatalogPane({ sale }: OfSale) {
  const { register } = sale;
  const { actions } = register;
  const { isSplit, isShort } = useLayout();
  const isTyping = useTypingIn('screen');
  const view = useRegisterFields(register, 'session', 'categories', 'selectedCategoryId', 'packDeals');
  const isCannabis = isCannabisBusiness(view.session.businessType);
  const catalogView = useMobileCatalogView(isCannabis);
  const vertical = isSplit && catalogView.view === 'list';

  function region() {
    switch (view.selectedCategoryId) {
      case POS_VIRTUAL_CATEGORY_KEYPAD:
        return <KeypadPanel onAddCustomProduct={actions.onAddCustomProduct} />;
      case POS_VIRTUAL_CATEGORY_PACK_DEALS:
        return (
          <PackDealPanel
            bundles={view.packDeals}
            onSelectBundle={actions.onSelectPackDeal}
            cannabisBusiness={isCannabis}
          />
        );
      default:
        return <Products sale={sale} catalogView={catalogView} />;
    }
  }

  return (
    <>
      <View style={[styles.fill, vertical && styles.beside]}>
        <View style={vertical && styles.categoryColumn}>
          <CategoryTabs
            vertical={vertical}
            categories={view.categories}
            selectedCategoryId={view.selectedCategoryId}
            onSelect={actions.onCategorySelect}
          />
        </View>
        <View style={styles.fill}>{region()}</View>
      </View>
      {/* On a phone's side there is no room for it, but the cart is a tap away. */}
      {!isSplit && !isShort && !isTyping && <PayBar sale={sale} />}
      {/* It stands in the header otherwise, which has given way to the keyboard. */}
      {!isSplit && isTyping && (
        <View style={styles.refusal}>
          <Refusal sale={sale} />
        </View>
      )}
    </>
  );
});

function Products({ sale, catalogView }: OfSale & { readonly catalogView: CannabisCatalogView }) {
  const { actions } = sale.register;
  const {
    selectedCategoryId,
    operatingMenuId: menuId,
    ...view
  } = useRegisterFields(
    sale.register,
    'session',
    'products',
    'categories',
    'selectedCategoryId',
    'searchQuery',
    'operatingStoreId',
    'operatingMenuId',
  );
  const bulkMode = useStore(sale, (state) => state.bulkMode);
  const mayEdit = useCashierSession(({ profileRole, cashierRole }) =>
    canEditCatalog({ profileRole, actingCashierRole: cashierRole }),
  );

  return (
    <ProductBrowser
      catalogView={catalogView}
      products={view.products}
      needsPriceView={selectedCategoryId === POS_CATEGORY_NEEDS_PRICE}
      businessType={view.session.businessType}
      selectedCategoryLabel={view.categories.find(({ id }) => id === selectedCategoryId)?.label}
      searchQuery={view.searchQuery}
      onSearchChange={actions.onSearchChange}
      onSelectProduct={actions.onSelectProduct}
      onOfferScan={sale.scans.handleScan}
      onPrintProductLabel={sale.labels.openProduct}
      onEditProduct={
        mayEdit && menuId ? ({ id, categoryId }) => sale.editProduct({ menuId, productId: id, categoryId }) : undefined
      }
      onApplyProductAvailability={actions.onApplyProductAvailability}
      onMakeProductAvailable={actions.onMakeProductAvailable}
      onAddProductWithQuickPrice={actions.onAddProductWithQuickPrice}
      onLoadMore={actions.onLoadMoreProducts}
      onRefresh={actions.onRefresh}
      storeId={view.operatingStoreId}
      menuId={menuId}
      canMoveStock={mayEdit}
      bulkMode={bulkMode}
      onBulkModeChange={sale.setBulkMode}
    />
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1, minWidth: 0, minHeight: 0 },
  beside: { flexDirection: 'row' },
  categoryColumn: { width: CATEGORY_COLUMN_WIDTH },
  refusal: { paddingHorizontal: space.lg },
});
