// Types only: the plain records that several rooms share.
export type * from './cannabis-sale';
export type * from './card-recognition';
export type * from './checkout-payload';
export type * from './email-offer-group';
export type * from './guest';
export type * from './guidance';
export type * from './hardware-inventory';
export type * from './hosted-scanners';
export type * from './kitchen-print-color';
export type * from './label-settings';
export type * from './license';
export type * from './marketing-offer';
export type * from './pos-policy';
export type * from './product';
export type * from './product-bundle';
export type * from './regulator-transition';
export type * from './restaurant-checkpoint';
export type * from './saved-order';
export type * from './station-printer';
export type * from './stock-room';
export type * from './store';
export type * from './ticket';
export type * from './web-session';
export type {
  CannabisClassification,
  CannabisComplianceProfile,
  CannabisInventoryMarket,
  CannabisRecord,
} from './cannabis-profile';
export type {
  CartDiscount,
  CartLineAddon,
  CartLineItem,
  CartLineType,
  CartLineVariant,
  DiscountMode,
  LineDiscount,
} from './cart';
export type {
  CatalogAvailability,
  PriceTier,
  ProductAddOn,
  ProductAddOnGroup,
  ProductDetail,
  ProductDetailCategory,
  ProductVariant,
  ProductVariantGroup,
  ProductVariantMapping,
  ProductVariantModel,
  ReviewedMenuMetadata,
} from './product-detail';
