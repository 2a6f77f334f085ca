import { useTranslation } from '@brivel/core';
import { isCannabisBusiness } from '@brivel/sale-rules';
import { Panel, SearchField, space, Stack, useLayout } from '@brivel/ui';
import { useLayoutEffect } from 'react';
import { StyleSheet } from 'react-native';
import { useFlowInstance } from '../../common';
import { createBrowserFlow } from './browser-flow';
import type { ProductBrowserProps } from './browser-props';
import { BrowserSheets } from './browser-sheets';
import { BulkToolbar } from './bulk-toolbar';
import { ProductShelves } from './product-shelves';

function productSearchPlaceholderKey(businessType: string | null) {
  return isCannabisBusiness(businessType) ? 'pos:cannabisSearchProductsPlaceholder' : 'pos:searchMenuPlaceholder';
}

/**
 * The register's products, with the search above them. It takes the height that its parent leaves and scrolls by
 * itself, so it can't stand in a scroll view. The host's handlers may be new at every draw.
 */
export function ProductBrowser(props: ProductBrowserProps) {
  const { businessType, catalogView, searchQuery, selectedCategoryLabel, bulkMode = false } = props;
  const { t } = useTranslation();
  const { isSplit, isShort } = useLayout();
  const flow = useFlowInstance(() => createBrowserFlow(props));
  useLayoutEffect(() => flow.follow(props), [flow, props]);
  const isCannabis = isCannabisBusiness(businessType);

  return (
    <Panel
      bare
      dense
      fill
      flush
      headless={!isSplit || isShort}
      title={t('pos:menuItemsTitle')}
      subtitle={t('pos:menuItemsSubtitle')}
    >
      <Stack gap="sm" style={styles.pinned}>
        <SearchField
          label={t(productSearchPlaceholderKey(businessType))}
          value={searchQuery}
          onChangeText={flow.search}
          onSubmit={flow.submitSearch}
        />
        {isCannabis && bulkMode && <BulkToolbar flow={flow} />}
      </Stack>
      <ProductShelves
        flow={flow}
        products={props.products}
        look={isCannabis ? (catalogView?.view === 'list' ? 'line' : 'card') : 'tile'}
        bulkMode={bulkMode}
        isCannabis={isCannabis}
        isSearching={searchQuery.trim() !== ''}
        needsPriceView={props.needsPriceView ?? false}
        alphabetical={catalogView?.alphabetical ?? false}
        categoryLabel={selectedCategoryLabel}
        resetKey={`${selectedCategoryLabel}/${searchQuery}`}
      />
      <BrowserSheets
        flow={flow}
        storeId={props.storeId ?? null}
        menuId={props.menuId ?? null}
        offersMove={isCannabis && Boolean(props.canMoveStock && props.menuId)}
        offersEdit={props.onEditProduct !== undefined}
        offersLabel={isCannabis && props.onPrintProductLabel !== undefined}
      />
    </Panel>
  );
}

const styles = StyleSheet.create({ pinned: { paddingHorizontal: space.lg, paddingBottom: 6 } });
