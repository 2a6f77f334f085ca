import type { PriceTierLoad } from '@brivel/catalog';
import type { CartLineItem, ProductDetail } from '@brivel/records';
import type { Choices } from './choices';
import type { ProductDetailModalProps } from './sheet-props';

export interface SheetState extends Choices {
  /** Held with the choices, so that no product is ever drawn with those of the one before it. */
  readonly props: ProductDetailModalProps;
  /** A new number whenever the sheet starts afresh or is closed. */
  readonly configuration: number;
  readonly error: string | null;
  readonly priceInput: string;
  /** Took the product's place on the way to the cart: with its newly saved price, or set up with the regulator. */
  readonly finalizedProduct: ProductDetail | null;
  /** The cart as a recommendation's sheet handed it back. */
  readonly pairedCart: readonly CartLineItem[] | null;
  readonly tierLoad: PriceTierLoad | null;
  readonly savingPrice: boolean;
  readonly checkingSetup: boolean;
  readonly purchaseCostChecking: boolean;
  readonly submitting: boolean;
}
