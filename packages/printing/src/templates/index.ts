export { printTemplateProvenance } from './provenance';
export { resizePrintRaster, rotatePrintRaster } from './rendering/raster';
export { getLegacyTemplateLogoSlot, renderTemplateLabel } from './rendering/template-label';
export type { LogoSlot } from './rendering/logo-slot';
export { renderTemplateOrderReceipt, renderTemplateReceipt } from './rendering/template-receipt';
export { downloadRevision, resolvePrintTemplateForScope } from './resolver';
export { PrintTemplateSessionCache } from './session-cache';
export * from './snapshot-rules';
export { printTemplates, type PrintTemplates } from './template-port';
export type * from './template.types';
export {
  PRINT_LOGO_MAX_BYTES,
  PRINT_LOGO_MAX_DIMENSION,
  printAssetSha256,
  printTemplateHash,
  verifyPrintAsset,
  verifyPrintRevision,
} from './verification';
