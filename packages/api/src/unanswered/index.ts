export { wasCarriedOut, wasRefused, wasRefusedWithCode } from './refused';
export {
  type Confirmed,
  createRequestKeeper,
  type RequestKeeper,
  type RequestKind,
  UnansweredRequestError,
} from './request-keeper';
