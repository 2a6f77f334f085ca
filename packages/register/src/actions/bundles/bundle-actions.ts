import { cashierApi } from '@brivel/api';
import { isRldCannabisRecord } from '@brivel/cannabis';
import { productCannabisRecord } from '@brivel/catalog';
import { createLatest } from '@brivel/core';
import type { CartLineItem } from '@brivel/records';
import { parseBundleRow } from '@brivel/sale-rules';
import { getDisplayError } from '../../display-error';
import type { AutomaticBundlePick, BundleConfigureState, BundleSelection } from '../../state/sheets';
import { regulatorLockRefusal } from '../../ticket/next-ticket';
import type { RestaurantPosActionContext } from '../action-context.types';
import { offerCart, sellableCart, suitsOrderType, writeCart } from '../cart-writes';
import { assertInStock, assertPicksFillTier, pickedProducts, readyPick, type ReadyPick } from './automatic-lines';
import { buildBundleLines } from './bundle-lines';
import { openNewBundle } from './open-bundle';

function choosesRegulatorProduct({ products }: BundleConfigureState, selections: readonly BundleSelection[]): boolean {
  const chosenIds = new Set(selections.filter(({ quantity }) => quantity > 0).map(({ productId }) => productId));
  return products.some((product) => chosenIds.has(product.id) && isRldCannabisRecord(productCannabisRecord(product)));
}

function withoutBundle(cart: CartLineItem[], parentId: string | undefined): CartLineItem[] {
  return parentId ? cart.filter((line) => line.lineId !== parentId && line.parentLineId !== parentId) : cart;
}

export function createBundleActions(context: RestaurantPosActionContext) {
  const { bundleConfigureRef, ticketRef, setBundleConfigure, setBundleConfigureSubmitting, setError } = context;
  const confirmations = createLatest();

  /** `isWanted` ends when the picker is dismissed, and when an earlier tap on its button has added the bundle. */
  function beginConfirmation(configuration: BundleConfigureState) {
    const isNewest = confirmations.begin();
    setBundleConfigureSubmitting(true);
    return {
      isWanted: () => bundleConfigureRef.current === configuration,
      end() {
        if (isNewest()) setBundleConfigureSubmitting(false);
      },
    };
  }

  function finish(message: string): void {
    setBundleConfigure(null);
    context.showReady(message);
  }

  return {
    onSelectPackDeal: (bundleId: number) => openNewBundle(context, bundleId),

    onDismissBundleConfigure() {
      setBundleConfigure(null);
      setBundleConfigureSubmitting(false);
    },

    async onConfirmBundleSelections(selections: readonly BundleSelection[]) {
      const configuration = bundleConfigureRef.current;
      if (!configuration?.bundle.id) return;
      if (choosesRegulatorProduct(configuration, selections)) {
        return context.setTicketError(
          'Add RLD products from their product cards so price and purchase-limit setup can be confirmed before adding them to the cart.',
        );
      }

      const { bundle, editingParentLineId } = configuration;
      const { isWanted, end } = beginConfirmation(configuration);
      // The picker takes any message from here on for the reason why it is still open.
      context.setMessage(null);
      try {
        const { total } = await cashierApi.bundles.quote(
          bundle.id,
          selections.map(({ slotId, optionId, productId, quantity }) => ({ slotId, optionId, productId, quantity })),
        );
        if (!isWanted()) return;
        const others = withoutBundle(ticketRef.current.cart, editingParentLineId);
        if (offerCart(context, [...others, ...buildBundleLines(configuration, selections, total)])) {
          finish(editingParentLineId ? 'Bundle updated.' : 'Bundle added to cart.');
        }
      } catch (error) {
        if (isWanted()) context.setMessage(getDisplayError(error));
      } finally {
        end();
      }
    },

    /** The lines are ordinary ones. The deal's price comes from the register, as it does for any cart. */
    async onConfirmAutomaticBundleSelections(
      picks: readonly AutomaticBundlePick[],
      targetQuantity: number,
      preparedLines: readonly CartLineItem[] = [],
    ) {
      const configuration = bundleConfigureRef.current;
      const deal = parseBundleRow(configuration?.bundle);
      if (!configuration || deal?.dealType !== 'AUTOMATIC_QUANTITY' || deal.pricingMode !== 'VOLUME_TIER') return false;

      const { isWanted, end } = beginConfirmation(configuration);
      setError(null);
      try {
        assertPicksFillTier(picks, targetQuantity, deal.priceTiers);
        const ready: ReadyPick[] = [];
        for (const picked of pickedProducts(picks, configuration.products, preparedLines)) {
          ready.push(await readyPick(picked, context.snapshotRef.current));
          if (!isWanted()) return false;
        }

        const ticket = ticketRef.current;
        const locked = regulatorLockRefusal(ticket);
        if (locked) throw new Error(locked);
        for (const pick of ready) assertInStock(pick, ticket.cart);
        const offered = [...ticket.cart, ...ready.map(({ line }) => line)];
        if (!suitsOrderType(context, offered)) return false;
        const cart = sellableCart(context, offered);
        if (!cart) throw new Error('This bundle exceeds available stock or a cannabis purchase limit.');
        if (!writeCart(context, cart)) return false;
        finish('Bundle products added to cart.');
        return true;
      } catch (error) {
        if (isWanted()) setError(getDisplayError(error));
        return false;
      } finally {
        end();
      }
    },
  };
}
