export { createConfiguredNetworkScaleDriver } from './configured-driver';
export { MAX_SCALE_CHUNK_CHARACTERS, MAX_SCALE_FRAME_CHARACTERS } from './line-framer';
export { createNetworkScaleDriver } from './model-drivers';
export { INITIAL_QUANTITY_BINDING, nextManualOverrideState, type QuantityBinding } from './quantity-binding';
export { formatSaleQuantity, gramsToUnit, isWeighableProduct, normalizeWeightUnit } from './sale-units';
export {
  deleteMobileScaleConfig,
  loadMobileScaleConfig,
  normalizeMobileScaleConfig,
  saveMobileScaleConfig,
  type MobileScaleConfig,
} from './scale-config';
export type { NetworkScaleDriver, ScaleStatus, ScaleStatusEvent, ScaleTestResult } from './scale-driver';
export {
  AND_FX_1200IN_CAPACITY_GRAMS,
  OHAUS_SCOUT_CAPACITY_GRAMS,
  parseAndFxLine,
  parseOhausScoutLine,
  type ScaleParseResult,
  type ScaleWeight,
} from './scale-lines';
export * from './scale-models';
export { getScaleQuantity, shouldCommitScaleWeight, type ScaleQuantity } from './scale-quantity';
export {
  createScaleSessionService,
  mobileScaleSession,
  type ScaleSessionService,
  type ScaleSessionSnapshot,
} from './scale-session';
export { deviceScaleTransport, type ScaleConnection, type ScaleHandlers, type ScaleTransport } from './scale-transport';
