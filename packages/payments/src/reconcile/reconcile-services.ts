/*
 * Creates a reconcile service at the first call under a scope and hands out the same one
 * afterwards.
 */
import { getActiveOfflineRuntimeScope } from '@brivel/core';
import { createStripeOfflineReconcileService, type StripeOfflineReconcileService } from './reconcile-service';
import { createUnclaimedNotices } from './unclaimed-notices';

/** Answers the service of the active offline scope, one for each scope. */
export function createReconcileServices(): () => StripeOfflineReconcileService {
  const services = new Map<string, StripeOfflineReconcileService>();
  // Shared by the services, so a notice left under one scope can be claimed under another.
  const unclaimed = createUnclaimedNotices();
  return () => {
    const scope = getActiveOfflineRuntimeScope();
    const service = services.get(scope.key) ?? createStripeOfflineReconcileService(scope, unclaimed);
    services.set(scope.key, service);
    return service;
  };
}

export const getStripeOfflineReconcileService = createReconcileServices();
