import { categoryDisplayName } from '@brivel/api';
import { numberOr } from '@brivel/core/values';
import { dollarText } from '@brivel/payments';
import type { ProductDetail } from '@brivel/records';
import {
  Avatar,
  BusyState,
  Chip,
  ChipRow,
  EmptyState,
  ListRow,
  Notice,
  SearchField,
  Sheet,
  Text,
  useLayout,
  useTypingIn,
  VirtualList,
} from '@brivel/ui';
import { useCallback, useLayoutEffect } from 'react';
import { SheetButtons } from '../../payments';
import { useHostedFlow } from '../use-hosted-flow';
import { createAddProductFlow, type AddProductToOrderModalProps } from './add-product-flow';
import { OrderProductSheet } from './order-product-sheet';

const idOf = (product: ProductDetail) => product.id;

/** Finds a product of the order's menu and configures it, for the order or for the caller. */
export function AddProductToOrderModal(props: AddProductToOrderModalProps) {
  const { visible, menuId, order, storeId = order.storeId } = props;
  const [flow, state] = useHostedFlow(createAddProductFlow, props);
  const { saving, selected, categoryId, listLoading } = state;
  const { isTablet, isShort } = useLayout();
  // Above a phone's keyboard there is room for the search and what it finds alone.
  const isTyping = useTypingIn('sheet') && !isTablet;
  useLayoutEffect(() => (visible && menuId ? flow.open(menuId) : undefined), [flow, visible, menuId]);

  const selectedId = selected?.id;
  const renderProduct = useCallback(
    (product: ProductDetail) => {
      const name = product.name ?? '';
      return (
        <ListRow
          label={name}
          leading={<Avatar name={name} initials={Array.from(name)[0]?.toUpperCase() ?? '?'} />}
          value={dollarText(numberOr(product.basePrice, 0))}
          selected={product.id === selectedId}
          onPress={() => void flow.openProductDetail(product)}
        />
      );
    },
    [flow, selectedId],
  );

  const footer = (
    <>
      <Notice kind="error" message={state.failure} />
      <SheetButtons
        other={{ label: 'Cancel', disabled: saving, onPress: flow.close }}
        main={{ label: saving ? 'Adding...' : 'Done', disabled: saving, onPress: flow.close }}
      />
    </>
  );
  if (!menuId) {
    return (
      <Sheet visible={visible} title="Add Product" onClose={flow.close} footer={footer}>
        <Text tone="muted">This order does not have a menu context.</Text>
      </Sheet>
    );
  }
  return (
    <Sheet
      visible={visible}
      title="Add Product"
      // A phone's side has height for the list only if the buttons stand beside it.
      width={isShort ? 'form' : 'page'}
      tall
      scroll={false}
      onClose={flow.close}
      footer={(!isTyping || state.failure) && footer}
    >
      <SearchField
        label="Search products"
        placeholder="Search products"
        value={state.search}
        busy={listLoading}
        onChangeText={flow.typeSearch}
      />
      {!isTyping && (
        <ChipRow aria-label="Category" role="radiogroup">
          <Chip label="All" selected={categoryId === null} onPress={() => flow.chooseCategory(null)} />
          {state.categories.map((category) => (
            <Chip
              key={category.id}
              label={categoryDisplayName(category)}
              selected={category.id === categoryId}
              onPress={() => flow.chooseCategory(category.id)}
            />
          ))}
        </ChipRow>
      )}
      <VirtualList
        aria-label="Products"
        items={state.products}
        keyOf={idOf}
        renderItem={renderProduct}
        separator="line"
        resetKey={`${categoryId} ${state.search}`}
        empty={listLoading ? <BusyState /> : <EmptyState icon="search" title="No products found." />}
      />
      {selected && (
        <OrderProductSheet
          product={selected}
          order={order}
          storeId={storeId}
          loading={state.detailLoading || saving}
          onAddToCart={flow.addConfiguredLine}
          onClose={flow.closeDetail}
        />
      )}
    </Sheet>
  );
}
