// Pure rules of a ticket: lines, totals, discounts, deals, coupons, order types.
export * from './cart';
export * from './checkout';
export * from './checkout-fields';
export * from './discounts';
export {
  amountAdvice,
  COMMA_ADVICE,
  formatCurrency,
  notBelowZero,
  plainCents,
  plainCentsOf,
  plainDollars,
  roundCurrency,
  roundLineCurrency,
  roundPlainCurrency,
  sumOf,
  typedNumber,
  withoutNoise,
} from './money';
export * from './order-types';
export * from './policy';
export * from './split';
export * from './time';
export * from './stock';
export * from './compliance';
export * from './bundles';
export {
  cashierIdMatchesProfile,
  formatStoredCashierLabel,
  initialFromDisplayName,
  type CashierProfile,
} from './cashier-labels';
export * from './coupons';
export * from './deals';
export * from './products';
export * from './saved-order';
export * from './loyalty';
export * from './menu-plans';
