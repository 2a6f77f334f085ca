import type { AdminRoutes } from '../common';

/** Several names share a page, so that callers can name what they mean. The first is where the stack opens. */
export const HOSTED_ADMIN_ROUTES = {
  AdminHub: '/reports',
  Service: '/service',
  Dashboard: '/reports',
  Reports: '/reports',
  Tips: '/tips',
  CashManagement: '/cash-management',
  SecurityAlerts: '/security-alerts',
  Bugs: '/bugs',
  ReviewModeration: '/reviews',
  DeliveryOperations: '/deliveries',
  AiStoreManager: '/ai-store-manager',
  SalesmanPortal: '/salesman',
  Marketing: '/marketing',
  CustomerDisplay: '/cds',
  TipAttribution: '/tips',
  PortalLanding: '/portal-landing',
  CannabisOperations: '/cannabis-operations',
  Manufacturing: '/cannabis-operations',
  ReceiveInventory: '/cannabis-operations',
  ManifestHistory: '/cannabis-operations',
  TaxObligation: '/cannabis-operations',
  ModificationHistory: '/cannabis-operations',
  BiotrackInventory: '/cannabis-operations',
  BiotrackCheckupSetup: '/cannabis-operations',
} as const satisfies Record<keyof AdminRoutes, string>;
