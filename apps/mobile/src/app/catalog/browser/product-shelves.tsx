import { connectivityStore, useConnectivityStore, useStore, useTranslation } from '@brivel/core';
import { Button, NoDataLottie, space, Stack, Text, VirtualGrid } from '@brivel/ui';
import { memo, useCallback, useLayoutEffect, useMemo } from 'react';
import { StyleSheet } from 'react-native';
import { CashPriceNotice } from '../cash-price-notice';
import type { BrowserFlow } from './browser-flow';
import type { ProductBrowserItem } from './browser-props';
import { FilterPanels } from './filter-panels';
import { ProductCard, type ProductCardProps } from './product-card';
import { ShelfHeadingRow } from './shelf-heading';
import { arrangeShelves, isHeading, shownProducts, type ShelfArrangement, type ShelfEntry } from './shelves';

interface ProductShelvesProps extends ShelfArrangement, Pick<ProductCardProps, 'flow' | 'look' | 'bulkMode'> {
  readonly flow: BrowserFlow;
  readonly products: readonly ProductBrowserItem[];
  readonly categoryLabel?: string | null;
  /** When it changes the list goes back to its top. */
  readonly resetKey: string;
}

const LEAST_WIDTHS = { tile: 164, card: 250, line: undefined };
const FIRST_ROWS = { tile: 4, card: 6, line: 12 };

const keyOf = (entry: ShelfEntry) => (isHeading(entry) ? entry.key : entry.id);

/** The scrolling part of the browser. Only the cards near the window exist, however many pages are loaded. */
export const ProductShelves = memo(function ProductShelves(props: ProductShelvesProps) {
  const { flow, products, look, bulkMode, isCannabis, isSearching, needsPriceView, alphabetical } = props;
  const { t } = useTranslation();
  const movedAway = useStore(flow, (state) => state.movedAway);
  const typeKey = useStore(flow, (state) => state.typeKey);
  const manufacturerKey = useStore(flow, (state) => state.manufacturerKey);

  const shown = useMemo(() => shownProducts(products, movedAway, alphabetical), [products, movedAway, alphabetical]);
  const shelves = useMemo(
    () =>
      arrangeShelves(shown, { isCannabis, isSearching, needsPriceView, alphabetical }, { typeKey, manufacturerKey }),
    [shown, isCannabis, isSearching, needsPriceView, alphabetical, typeKey, manufacturerKey],
  );
  useLayoutEffect(() => flow.keepFilters(shelves.filters), [flow, shelves]);
  const disclaimer = useMemo(() => shown.find((product) => product.pricing?.disclaimer)?.pricing?.disclaimer, [shown]);

  const defaultStation = t('pos:kitchenDefault');
  const renderItem = useCallback(
    (entry: ShelfEntry) =>
      isHeading(entry) ? (
        <ShelfHeadingRow heading={entry} />
      ) : (
        <ProductCard
          flow={flow}
          product={entry}
          look={look}
          bulkMode={bulkMode}
          showsAddedDate={needsPriceView}
          defaultStation={defaultStation}
        />
      ),
    [flow, look, bulkMode, needsPriceView, defaultStation],
  );

  return (
    <VirtualGrid
      scrollHint={look === 'line' ? true : 'over'}
      reusesTiles
      testID="product-shelves"
      items={shelves.entries}
      keyOf={keyOf}
      renderItem={renderItem}
      spansRow={isHeading}
      minTileWidth={LEAST_WIDTHS[look]}
      columns={look === 'line' ? 1 : undefined}
      initialRows={FIRST_ROWS[look]}
      gap={look === 'line' ? 'sm' : 'md'}
      padding="lg"
      resetKey={props.resetKey}
      header={
        <Stack gap="md" style={styles.header}>
          <CashPriceNotice disclaimer={disclaimer} />
          {needsPriceView && (
            <Stack gap="none">
              <Text variant="subheading">Needs price</Text>
              <Text tone="muted">Newest added to Brivel first. Set price and details when adding to cart.</Text>
            </Stack>
          )}
          <FilterPanels flow={flow} shelves={shelves} categoryLabel={props.categoryLabel} />
        </Stack>
      }
      empty={<NoProducts searchedCategory={isSearching ? props.categoryLabel : null} />}
      footer={<Button variant="secondary" label={t('pos:loadMore')} onPress={flow.loadMore} style={styles.more} />}
    />
  );
});

function NoProducts({ searchedCategory }: { readonly searchedCategory?: string | null }) {
  const { t } = useTranslation();
  const isConnected = useConnectivityStore(connectivityStore.isConnected);
  return (
    <>
      <NoDataLottie small text={t(isConnected ? 'pos:noMatchingProducts' : 'pos:offlineCatalogUnavailable')} />
      {isConnected && searchedCategory ? (
        <Text align="center">{`Only ${searchedCategory} was searched. Choose another category to search there.`}</Text>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  header: { marginTop: -space.md, marginBottom: space.md },
  more: { minWidth: 200, alignSelf: 'center', marginTop: space.lg },
});
