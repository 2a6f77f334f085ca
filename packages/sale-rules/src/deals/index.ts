export {
  isAutomaticallyPriced,
  restoreAutomaticVolumePrice,
  restoreAutomaticVolumePrices,
  type DealLine,
} from './automatic-pricing';
export { applyAutomaticVolumePricing, type VolumeDeal } from './volume-deals';
