export { createRestaurantPosDraftPersistence, type RestaurantPosDraftPersistence } from './draft-persistence';
export {
  canPersistDraft,
  clearRestaurantPosDraft,
  detachDraft,
  hasRestaurantPosActiveCart,
  loadRestaurantPosDraft,
  saveRestaurantPosActiveCart,
  saveRestaurantPosDraft,
  type RestaurantPosActiveCart,
  type RestaurantPosDraft,
  type RestaurantPosDraftFields,
} from './stored-draft';
