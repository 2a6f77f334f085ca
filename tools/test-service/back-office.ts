import type { UnknownRecord } from '@brivel/core/values';
import { answerByRoutes, createDemoRouter, route, type RouteRequest, routeRequest } from '@brivel/demo';
import type { Fetch } from '@brivel/device';
import type { Business, StaffMember } from './business';
import { closeoutRoutes } from './closeout-routes';
import { askDemo, isKeptByService, type StaffRequest, type StaffRoute, storeAskedFor } from './demo-bridge';
import { kitchenRoutes } from './kitchen-routes';
import { offlineRoutes } from './offline-routes';
import { onboardingRoutes } from './onboarding-routes';
import { paymentRoutes } from './payment-routes';
import { rosterRoutes } from './roster-routes';
import { staffRoutes } from './staff-routes';
import { storeRoutes } from './store-routes';

/** All that a signed-in user may ask: the service's own routes first, then the demo. */
export function createBackOffice(androidRelease: UnknownRecord | undefined) {
  const failureReports: UnknownRecord[] = [];
  const routes: readonly StaffRoute[] = [
    ...staffRoutes,
    ...rosterRoutes,
    ...closeoutRoutes,
    ...onboardingRoutes,
    ...storeRoutes,
    ...offlineRoutes,
    ...paymentRoutes,
    ...kitchenRoutes,
    route('POST', 'android-updates/check', () => ({ release: androidRelease })),
    route('POST', '(printer/failure-report|dev/bugs/log)', ({ body }) => ({ id: failureReports.push(body) })),
  ];

  function answer(asked: RouteRequest, business: Business, user: StaffMember): unknown {
    const storeId = storeAskedFor(business, asked);
    const request: StaffRequest = { ...asked, state: business.demo(storeId), business, user, storeId };
    const own = answerByRoutes(routes, request);
    return own === undefined && !isKeptByService(request) ? askDemo(request) : own;
  }

  // One for each user, not for each token: a write that is sent again after a new sign-in must still count once.
  const routers = new Map<StaffMember, Fetch>();

  function routerFor(business: Business, user: StaffMember): Fetch {
    const router =
      routers.get(user) ??
      createDemoRouter({
        backends: [(path, method, body) => answer(routeRequest(path, method, body, business.demo()), business, user)],
        getSession: () => ({ sessionId: business.tenant, businessType: business.demo().businessType }),
        // The business keeps its own data, and it is never reset.
        getState: () => null,
        resetState: () => undefined,
      });
    routers.set(user, router);
    return router;
  }

  return { routerFor, failureReports };
}
