export {
  initialMobileModifiers,
  mobileModifierHint,
  mobileModifierLimits,
  type ModifierLimits,
  type ModifierSelection,
  toggleMobileModifier,
  validMobileModifiers,
} from './modifier-selection';
export {
  mobileGroupChildren,
  mobileVariantId,
  mobileVariantName,
  mobileVariantPrice,
  ungroupedOptions,
} from './variants';
