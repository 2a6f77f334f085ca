export { explainNotFound, orNull, whenNotFound, withoutReply } from './outcomes';
export { type OrderRangeResult, orderRangeResult } from './range-result';
export {
  ASKED_OFTEN,
  LONG_WORK,
  mutation,
  NO_BODY,
  NO_CACHE,
  NO_KEY,
  NO_RETRIES,
  operations,
  type RequestBody,
  type ServiceCalls,
  serviceCalls,
  STAFF_WAITS,
  staffMutation,
} from './service-calls';
export { askAtMost, type LookupOptions, withDeadline } from './with-deadline';
export { createdId, firstWithId } from './record-id';
export { keyFrom } from './key-from';
