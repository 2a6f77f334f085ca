import { device } from '@brivel/device';
import type { LocalDemoState } from '../commerce/state';
import { answerReport } from '../reports/report-routes';
import { answerByRoutes, emptyList, route, type Route, routeRequest, withoutFinalSlash } from '../routes';
import { configurationRoutes } from './configuration-routes';
import { guestRoutes } from './guest-routes';
import { printerRoutes } from './printer-routes';
import { settingsOf } from './settings-record';

const POLICY_VERSION = 'local-demo-v1';

/** Areas in which the demo has nothing to accept, show or keep. */
const fixedRoutes: readonly Route[] = [
  route('GET', 'cannabis-compliance/stores/{n}/gap-sales/count', () => ({ count: 0 })),
  route('ANY', 'legal/policies/active', ({ state }) => ({
    businessType: state.businessType.toUpperCase(),
    locale: 'en-US',
    bundleVersion: POLICY_VERSION,
    requiresAcceptance: false,
    sections: [],
    disclosures: [],
  })),
  route('ANY', 'legal/policies/(acceptance-status|acceptance)', () => ({
    accepted: true,
    currentBundleVersion: POLICY_VERSION,
    acceptedBundleVersion: POLICY_VERSION,
    acceptedAt: device.clock.now(),
    missingKinds: [],
    requiresReacceptance: false,
  })),
  route('ANY', 'legal/policies/(disclosures|versions)', emptyList),
  route('ANY', 'kds-route-config', emptyList),
  route('ANY', 'security-alerts/unresolved/*', emptyList),
  route('ANY', 'scale/station/*', () => null),
  route('ANY', 'tenant/alias', ({ state }) => ({ alias: `Brivel ${state.businessType} Demo` })),
  route('PATCH', 'tenant/alias/*', (_, rest) => ({ alias: rest.split('/').pop() })),
  route('ANY', 'marketing/unsubscribeTypes/*', () => ['SMS', 'EMAIL']),
  route('GET', 'marketing/offers/guest/{n}', emptyList),
];

const reportRoute = route('GET', '(reports|dashboard/analytics)/*', answerReport);

const routes = [...fixedRoutes, reportRoute, ...configurationRoutes, ...printerRoutes, ...guestRoutes];

/** The backend of configuration, printers, guests, check-ins and reports. Its routes see the decoded path. */
export function handleLocalDemoSettings(path: string, method: string, body: unknown, state: LocalDemoState): unknown {
  const request = routeRequest(path, method, body, state);
  const decodedPath = decodeURIComponent(withoutFinalSlash(request.path));
  // The seeded check-ins are those of the seeded guests, so they are made before a request can remove one.
  settingsOf(state);
  return answerByRoutes(routes, { ...request, path: decodedPath });
}
