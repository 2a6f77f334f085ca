export { isRestaurantCheckpoint, restaurantCheckpointKey } from './checkpoint';
export {
  mirrorRestaurantCheckpoint,
  readRestaurantCheckpoints,
  removeRestaurantCheckpoint,
  scrubRestaurantCheckpointGuestIdentity,
} from './checkpoint-store';
