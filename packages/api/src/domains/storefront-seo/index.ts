export { STOREFRONT_SEO_COPY } from './seo-copy';
export {
  seoExamples,
  type StorefrontLocation,
  storefrontLocationMissing,
  storefrontSeoPresentation,
  type StorefrontSeoPresentation,
} from './seo-presentation';
export {
  applyStorefrontSeoRecommendations,
  hasSeoErrors,
  normalizeStorefrontSeoSettings,
  parseSeoList,
  type StorefrontSeoErrors,
  type StorefrontSeoRecommendation,
  type StorefrontSeoSettings,
  validateStorefrontSeo,
} from './seo-settings';
export { createStorefrontSeoDomain } from './storefront-seo';
