export { wasCarriedOut, wasExplained, wasRefused, wasRefusedWithCode } from './refused';
export { type Confirmed, createRequestKeeper, type RequestKind, UnansweredRequestError } from './request-keeper';
