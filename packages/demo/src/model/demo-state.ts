// No caller in the app.
import { device } from '@brivel/device';
import {
  acceptManifest,
  createDemoManifest,
  verifyManifestItem,
  type DemoManifest,
  type ManifestCount,
} from './manifest';
import { cannabisProducts, restaurantProducts, type DemoModelProduct } from './products';

export const DEMO_DURATION_MS = 3_600_000;

/**
 * Adding a product twice gives two lines of quantity 1, as `ADD_TO_CART` doesn't merge them; each
 * can so have its own options and be removed alone.
 */
interface CartLine {
  readonly id: string;
  readonly productId: string;
  readonly quantity: number;
  readonly modifierOptionIds: readonly string[];
}

interface PaidOrder {
  readonly id: string;
  readonly table?: string;
  readonly total: number;
  readonly status: 'PAID';
}

/** A minimal register that stands alone; the local demo's backends have a state and a seed of their own. */
export interface DemoState {
  readonly products: readonly DemoModelProduct[];
  readonly cart: readonly CartLine[];
  /**
   * Only ever appended to. The length gives the next order number, so taking an order out would
   * make a number come twice.
   */
  readonly orders: readonly PaidOrder[];
  readonly manifest: DemoManifest | null;
}

export type DemoAction =
  | { readonly type: 'ADD_TO_CART'; readonly productId: string; readonly modifierOptionIds?: readonly string[] }
  | { readonly type: 'REMOVE_FROM_CART'; readonly lineId: string }
  | { readonly type: 'CHECKOUT'; readonly table?: string }
  | { readonly type: 'OPEN_MANIFEST' }
  | ({ readonly type: 'VERIFY_MANIFEST_ITEM' } & ManifestCount)
  | { readonly type: 'ACCEPT_MANIFEST' };

const FIRST_ORDER_NUMBER = 1001;

export function initialDemoState(businessType: string): DemoState {
  // Any business type other than 'restaurant' gets the cannabis products.
  const products = businessType === 'restaurant' ? restaurantProducts : cannabisProducts;
  return { products, cart: [], orders: [], manifest: null };
}

/**
 * An unknown product or option costs 0 instead of failing. Options are searched across all the
 * product's groups at once, and an id that is listed twice is charged twice.
 */
function linePrice(line: CartLine, products: readonly DemoModelProduct[]): number {
  const product = products.find(({ id }) => id === line.productId);
  const options = product?.modifiers?.flatMap((group) => group.options) ?? [];
  const optionPrice = (optionId: string) => options.find(({ id }) => id === optionId)?.price ?? 0;
  const extras = line.modifierOptionIds.reduce((sum, optionId) => sum + optionPrice(optionId), 0);
  return ((product?.price ?? 0) + extras) * line.quantity;
}

export function demoCartTotal({ cart, products }: DemoState): number {
  const total = cart.reduce((sum, line) => sum + linePrice(line, products), 0);
  // Cents are fractions here, which binary numbers can't hold exactly. Rounding once, over the
  // whole sum, keeps that drift out of the total without adding up a rounding error per line.
  return Math.round(total * 100) / 100;
}

/** The next state, or the same one when the action doesn't apply. */
export function reduceDemoState(state: DemoState, action: DemoAction, at = device.clock.now()): DemoState {
  const { cart, orders, manifest } = state;
  switch (action.type) {
    case 'ADD_TO_CART': {
      const { productId, modifierOptionIds = [] } = action;
      // The cart's length tells apart lines that are added one after the other in the same
      // millisecond.
      const line = { id: `line-${at}-${cart.length}`, productId, quantity: 1, modifierOptionIds };
      return { ...state, cart: [...cart, line] };
    }
    case 'REMOVE_FROM_CART':
      return { ...state, cart: cart.filter(({ id }) => id !== action.lineId) };
    case 'CHECKOUT': {
      if (cart.length === 0) return state;
      // With two orders paid, the next is `DEMO-1003`.
      const id = `DEMO-${FIRST_ORDER_NUMBER + orders.length}`;
      const order: PaidOrder = { id, table: action.table, total: demoCartTotal(state), status: 'PAID' };
      return { ...state, cart: [], orders: [...orders, order] };
    }
    case 'OPEN_MANIFEST':
      // Opening again keeps the manifest with its counts and audit, instead of starting it over.
      return manifest ? state : { ...state, manifest: createDemoManifest(at) };
    case 'VERIFY_MANIFEST_ITEM':
      return manifest ? { ...state, manifest: verifyManifestItem(manifest, action, at) } : state;
    case 'ACCEPT_MANIFEST': {
      // Null both without a manifest and while one can't be accepted yet; either way the caller
      // gets the same state object back.
      const accepted = manifest && acceptManifest(manifest, at);
      return accepted ? { ...state, manifest: accepted } : state;
    }
    default:
      return state;
  }
}
