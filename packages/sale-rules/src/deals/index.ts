export {
  isAutomaticallyPriced,
  restoreAutomaticVolumePrice,
  restoreAutomaticVolumePrices,
  unitPriceOutsideDeals,
  type DealLine,
} from './automatic-pricing';
export { applyAutomaticVolumePricing, type VolumeDeal } from './volume-deals';
