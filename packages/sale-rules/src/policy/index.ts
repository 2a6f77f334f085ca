export { POS_POLICY_COPY } from './policy-copy';
export {
  POS_POLICY_FEATURE_ROWS,
  posPolicyFeatureRowsForBusiness,
  type PosPolicyAudience,
  type PosPolicyFeatureRow,
} from './policy-features';
export { formatCustomerFlagTitle, validateLabelCopies } from './prompt-values';
export { makeRequestKey, posSaleCartKey } from './sale-keys';
export {
  discountAuthorizationRequired,
  isExistingPriceChange,
  managerPriceApprovalRequired,
  type ApprovalPolicy,
  type PriceChange,
} from './approvals';
