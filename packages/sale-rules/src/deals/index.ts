export {
  isAutomaticallyPriced,
  restoreAutomaticVolumePrice,
  restoreAutomaticVolumePrices,
  roundingPerUnit,
  type DealLine,
} from './automatic-pricing';
export { applyAutomaticVolumePricing, type VolumeDeal } from './volume-deals';
