import { isAdminRole } from '@brivel/core/rules';
import type { PosPolicy } from '@brivel/records';
import { optionalNumber } from '../payload-values';

/** The policy as far as approvals read it. What the service left out demands no approval. */
export interface ApprovalPolicy {
  features?: Partial<PosPolicy['features']> | null;
  userPrivileges?: Partial<PosPolicy['userPrivileges']> | null;
}

type Price = number | string | null | undefined;

export interface PriceChange {
  previousPrice: Price;
  nextPrice: Price;
  role: string | null | undefined;
  policy: ApprovalPolicy | null | undefined;
}

/** With employee discount limits on, even an admin's discount has to be authorised by the service. */
export function discountAuthorizationRequired(
  policy: ApprovalPolicy | null | undefined,
  role: string | null | undefined,
): boolean {
  if (policy?.features?.discountAuthorization) return true;
  return !isAdminRole(role) && policy?.userPrivileges?.discountsWithoutManagerPin === false;
}

/** Giving a product its first price is no change. Clearing a price (null or blank) counts as setting it to 0. */
export function isExistingPriceChange(previousPrice: Price, nextPrice: Price): boolean {
  const previous = optionalNumber(previousPrice);
  const next = Number(nextPrice);
  return previous !== undefined && Number.isFinite(next) && Math.abs(next - previous) >= 0.0001;
}

export function managerPriceApprovalRequired({ previousPrice, nextPrice, role, policy }: PriceChange): boolean {
  const restricted = !isAdminRole(role) && policy?.userPrivileges?.priceUpdatesWithoutManagerPin === false;
  return restricted && isExistingPriceChange(previousPrice, nextPrice);
}
