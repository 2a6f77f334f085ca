import type { UnknownRecord } from '@brivel/core/values';
import { answerByRoutes, createDemoRouter, route, type RouteRequest, routeRequest } from '@brivel/demo';
import type { Fetch } from '@brivel/device';
import type { Business, StaffMember } from './business';
import { cardDeviceRoutes } from './routes/card-device-routes';
import { cashRoutes } from './routes/cash-routes';
import { closeoutRoutes } from './routes/closeout-routes';
import { couponRoutes } from './routes/coupon-routes';
import { dealRoutes } from './routes/deal-routes';
import { askDemo, isKeptByService, type StaffRequest, type StaffRoute, storeAskedFor } from './demo-bridge';
import { discountRoutes } from './routes/discount-routes';
import { displayRoutes } from './routes/display-routes';
import { createGuidanceRoutes } from './routes/guidance-routes';
import { guestRoutes } from './routes/guest-routes';
import { guestContextRoutes } from './routes/guest-context-routes';
import { kitchenRoutes } from './routes/kitchen-routes';
import { offerRoutes } from './routes/offer-routes';
import { offlineRoutes } from './routes/offline-routes';
import { onboardingRoutes } from './routes/onboarding-routes';
import { onlineOrderRoutes } from './routes/online-order-routes';
import { orderEditRoutes } from './routes/order-edit-routes';
import { orderListRoutes } from './routes/order-list-routes';
import { paymentRoutes } from './routes/payment-routes';
import { printPreferenceRoutes } from './routes/print-preference-routes';
import { printSetupRoutes } from './routes/print-setup-routes';
import { regulatorRoutes } from './routes/regulator-routes';
import { rosterRoutes } from './routes/roster-routes';
import { lifecycleRoutes } from './routes/lifecycle-routes';
import { scaleRoutes } from './routes/scale-routes';
import { splitRoutes } from './routes/split-routes';
import { staffRoutes } from './routes/staff-routes';
import { stateTicketRoutes } from './routes/state-ticket-routes';
import { storeRoutes } from './routes/store-routes';

/** All that a signed-in user may ask: the service's own routes first, then the demo. */
export function createBackOffice(androidRelease: UnknownRecord | undefined) {
  const failureReports: UnknownRecord[] = [];
  const routes: readonly StaffRoute[] = [
    ...staffRoutes,
    ...rosterRoutes,
    ...closeoutRoutes,
    ...onboardingRoutes,
    ...regulatorRoutes,
    ...storeRoutes,
    ...scaleRoutes,
    ...lifecycleRoutes,
    ...offlineRoutes,
    ...couponRoutes,
    ...dealRoutes,
    ...discountRoutes,
    ...cashRoutes,
    ...paymentRoutes,
    ...orderEditRoutes,
    ...orderListRoutes,
    ...splitRoutes,
    ...onlineOrderRoutes,
    ...stateTicketRoutes,
    ...cardDeviceRoutes,
    ...kitchenRoutes,
    ...guestRoutes,
    ...offerRoutes,
    ...printPreferenceRoutes,
    ...printSetupRoutes,
    ...createGuidanceRoutes(),
    ...displayRoutes,
    ...guestContextRoutes,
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
