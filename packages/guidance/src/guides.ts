// The guides with their rules and texts. Nothing here touches the device or the service.
export { bundledGuidanceCatalog } from './built-in/catalog';
export { bundledGuidanceCatalogHash } from './built-in/content-hash';
export { guideForMobileScreen, guideForWebPath } from './routing/guide-for-place';
export { guidanceMobileTargets, guidanceWebTargets, type GuidanceScreen } from './routing/targets';
export { actionAvailable, applicableGuides, guideApplies, needsObservation, needsRegister } from './rules/availability';
export { guidanceText } from './rules/guidance-text';
export { canResolveGuide, timeOf } from './rules/resolution';
export { searchGuides } from './rules/search';
export { findStep, getNextStep, previousGuidanceStep, safeGuidanceAnswers } from './rules/steps';
export { validateGuidanceCatalog } from './rules/validation';
export { guidanceAiEligibilityText } from './texts/ai-eligibility';
export { guidanceCopy, type GuidanceCopyKey } from './texts/copy';
export { guidanceRuntimeMessage } from './texts/runtime-messages';
