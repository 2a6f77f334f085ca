export { storeDateTimeEpoch } from './store-time';
export {
  DEFAULT_STORE_TIME_ZONE,
  minuteOfDay,
  wallClock,
  weekdayLongEnUS,
  zoneWallClock,
  type Instant,
  type WallClock,
} from './wall-clock';
