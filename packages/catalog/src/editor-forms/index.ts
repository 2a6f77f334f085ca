export { buildCatalogCategoryAdminPayload as buildCategoryPayload } from '@brivel/api';
export { buildBundlePayload, type DealForm, type DealGroupForm, mergeBundleProductRules } from './deal-payload';
export {
  type AddOnForm,
  buildAddOnPayload,
  buildPriceTierCreatePayload,
  buildVariantGroupPayload,
  buildVariantPayload,
  type VariantForm,
  type VariantGroupForm,
} from './modifier-payloads';
export type { PayloadResult } from './payload-result';
export {
  buildDraftFromProduct,
  buildNewProductTemplate,
  type EditedProduct,
  EMPTY_PRODUCT_DRAFT,
  type ProductDraft,
  scheduleTypeFromPayload,
} from './product-form';
export {
  buildProductPriceSavePayload,
  buildProductSavePayload,
  type ProductPriceSaveInput,
  type ProductSaveInput,
} from './product-payload';
export { moveSequencedItemToPosition, type Sequenced, sortBySequence } from './sequence';
