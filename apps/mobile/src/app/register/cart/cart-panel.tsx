import type { CartLineView } from '@brivel/register';
import { LinkButton, makeStyles, NoDataLottie, space, takeLostFocus, Text, useLayout, VirtualList } from '@brivel/ui';
import { useCallback, useEffect, useRef, useState, type ReactNode } from 'react';
import { ScrollView, View } from 'react-native';
import { FinePrint } from '../fine-print';
import { itemCountText } from '../item-count';
import { CartLineCard, type CartLineHandlers } from './cart-line-card';
import { PurchaseLimitCard, type PurchaseLimitCardProps } from './purchase-limit-card';

/** Keep the handlers and the two sets identical between draws: a new one draws every line again. */
export interface CartPanelProps extends CartLineHandlers, Omit<PurchaseLimitCardProps, 'compliance'> {
  readonly cart: readonly CartLineView[];
  readonly itemCount: number;
  readonly reusableSpecialLineIds?: ReadonlySet<string>;
  readonly singleUnitSpecialLineIds?: ReadonlySet<string>;
  readonly reuseSpecialBusy?: boolean;
  readonly showPrintLabel?: boolean;
  readonly onPrintAllLabels?: () => void;
  readonly cannabisCompliance?: PurchaseLimitCardProps['compliance'] | null;
  /** Scrolls with the lines, below the last. */
  readonly children?: ReactNode;
}

const idOf = (line: CartLineView) => line.lineId;

function useNewestLineId(cart: readonly CartLineView[]): string | null {
  const [seen, setSeen] = useState<{ cart: typeof cart; newest: string | null }>({ cart, newest: null });
  if (seen.cart === cart) return seen.newest;
  const known = new Set(seen.cart.map(idOf));
  const newest = cart.filter((line) => !known.has(line.lineId)).at(-1)?.lineId ?? seen.newest;
  setSeen({ cart, newest });
  return newest;
}

/** "Remove" takes itself away, and the focus with it. */
function useFocusAfterRemoval(lineCount: number) {
  const panel = useRef<View>(null);
  const lastCount = useRef(lineCount);
  useEffect(() => {
    if (lineCount < lastCount.current) takeLostFocus(panel.current);
    lastCount.current = lineCount;
  }, [lineCount]);
  return panel;
}

export function CartPanel(props: CartPanelProps) {
  const { cart, cannabisCompliance, showPrintLabel, onPrintAllLabels } = props;
  const { onIncreaseLine, onDecreaseLine, onRemoveLine, onEditCartLine, onOpenLineDiscount, onReuseSpecial } = props;
  const { reusableSpecialLineIds, singleUnitSpecialLineIds, reuseSpecialBusy = false } = props;
  const onPrintCartLineLabel = showPrintLabel ? props.onPrintCartLineLabel : undefined;
  const styles = useStyles();
  const { isSplit, isShort } = useLayout();
  const newestLineId = useNewestLineId(cart);
  const isEmpty = cart.length === 0;
  const panel = useFocusAfterRemoval(cart.length);

  const renderLine = useCallback(
    (line: CartLineView) => {
      const isReusable = reusableSpecialLineIds?.has(line.lineId) === true;
      return (
        <CartLineCard
          line={line}
          {...{
            onIncreaseLine,
            onDecreaseLine,
            onRemoveLine,
            onEditCartLine,
            onOpenLineDiscount,
            onPrintCartLineLabel,
          }}
          onReuseSpecial={isReusable ? onReuseSpecial : undefined}
          reuseSpecialBusy={isReusable && reuseSpecialBusy}
          isSingleUnitSpecial={singleUnitSpecialLineIds?.has(line.lineId) === true}
        />
      );
    },
    [
      onIncreaseLine,
      onDecreaseLine,
      onRemoveLine,
      onEditCartLine,
      onOpenLineDiscount,
      onPrintCartLineLabel,
      onReuseSpecial,
      reusableSpecialLineIds,
      singleUnitSpecialLineIds,
      reuseSpecialBusy,
    ],
  );

  const heading = (
    <View style={styles.heading}>
      <Text variant="heading">Cart</Text>
      <FinePrint numberOfLines={1}>
        {`${itemCountText(props.itemCount)} in cart | Adjust quantities before checkout`}
      </FinePrint>
      {showPrintLabel && onPrintAllLabels && (
        <LinkButton
          label="Print all labels"
          accessibilityHint={
            isEmpty
              ? 'Add items to the ticket before printing labels.'
              : 'Print labels for all items in the current ticket'
          }
          disabled={isEmpty}
          onPress={onPrintAllLabels}
          style={styles.printAll}
        />
      )}
    </View>
  );

  const limits = cannabisCompliance && !isEmpty && <PurchaseLimitCard {...props} compliance={cannabisCompliance} />;

  return (
    <View ref={panel} tabIndex={-1} role="group" aria-label="Cart" style={styles.panel}>
      {/* A phone's tab names the cart too, so there the heading may scroll out of the lines' way. */}
      {isSplit && heading}
      <VirtualList
        header={!isSplit && heading}
        items={cart}
        keyOf={idOf}
        renderItem={renderLine}
        separator="line"
        // The next guest's first lines must not begin above the edge.
        resetKey={isEmpty ? 'empty' : 'begun'}
        revealKey={newestLineId}
        initialRows={8}
        empty={
          <NoDataLottie businessAwareArtwork small title="No items yet" text="Add menu items to start the ticket." />
        }
        footer={
          <>
            {/* A phone's side has no room for both. */}
            {isShort && limits}
            {props.children}
          </>
        }
      />
      {!isShort && limits && (
        <ScrollView keyboardShouldPersistTaps="handled" style={styles.limits}>
          {limits}
        </ScrollView>
      )}
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  panel: { flex: 1, minHeight: 0, outlineColor: theme.primary, outlineOffset: -3 },
  heading: {
    paddingHorizontal: space.lg,
    paddingTop: space.sm,
    paddingBottom: 6,
    borderBottomWidth: 1,
    borderBottomColor: theme.borderLight,
  },
  printAll: { position: 'absolute', top: 0, right: space.lg, paddingBottom: 6 },
  // The limits stay in sight however long the ticket is, but never take its place.
  limits: {
    flexGrow: 0,
    maxHeight: '45%',
    borderTopWidth: 1,
    borderTopColor: theme.border,
    backgroundColor: theme.bg,
  },
}));
