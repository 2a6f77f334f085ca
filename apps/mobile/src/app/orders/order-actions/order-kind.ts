import { authStore, isCannabisBusinessType } from '@brivel/core';

/** Raw or normalised. */
type Order = { readonly businessType?: unknown } | null;

/** Either is enough: a sale must not pass the regulator because one of the two is unknown. */
export const isCannabisOrder = (order: Order, accountType = authStore.getState().businessType): boolean =>
  isCannabisBusinessType(accountType) || isCannabisBusinessType(order?.businessType);

/** Only a business that is known to sell no cannabis takes cards. */
export const allowsCardPayments = (order: Order, accountType = authStore.getState().businessType): boolean =>
  !isCannabisOrder(order, accountType) && Boolean(accountType || order?.businessType);
