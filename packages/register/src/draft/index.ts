export { createRestaurantPosDraftPersistence, type RestaurantPosDraftPersistence } from './draft-persistence';
export {
  canPersistDraft,
  clearRestaurantPosDraft,
  detachDraft,
  loadRestaurantPosDraft,
  saveRestaurantPosDraft,
  type RestaurantPosDraft,
  type RestaurantPosDraftFields,
} from './stored-draft';
