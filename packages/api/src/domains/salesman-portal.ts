import type { ApiClient } from '../client';
import { encoded, type Id, path } from '../paths';
import { NO_CACHE, operations, type RequestBody, serviceCalls } from './support';

/** The work tools of a sales representative. */
export function createSalesmanPortalDomain(client: ApiClient) {
  const reads = serviceCalls(client, { domain: 'infrastructure', ...NO_CACHE });
  const writes = serviceCalls(client, { domain: 'infrastructure' });

  return operations({
    fetchDashboard: () => reads.get('salesman-portal/dashboard'),
    fetchLeads: () => reads.get('salesman-portal/leads'),
    createLead: (lead: RequestBody) => writes.post('salesman-portal/leads', lead),
    patchLead: (id: Id, changes: RequestBody) => writes.patch(path`salesman-portal/leads/${id}`, changes),
    fetchOpportunities: () => reads.get('salesman-portal/opportunities'),
    fetchActivities: () => reads.get('salesman-portal/activities'),
    fetchTasks: () => reads.get('salesman-portal/tasks'),
    createTask: (task: RequestBody) => writes.post('salesman-portal/tasks', task),
    patchTask: (id: Id, changes: RequestBody) => writes.patch(path`salesman-portal/tasks/${id}`, changes),

    fetchPricingPlans: () => reads.get('salesman-portal/pricing-plans'),
    fetchOffers: () => reads.get('salesman-portal/offers'),
    createOffer: (offer: RequestBody) => writes.post('salesman-portal/offers', offer),
    patchOffer: (id: Id, changes: RequestBody) => writes.patch(path`salesman-portal/offers/${id}`, changes),

    fetchStores: () => reads.get('salesman-portal/stores'),
    fetchOnboardingSessions: () => reads.get('salesman-portal/onboarding-sessions'),
    createOnboardingSession: (request: RequestBody) => writes.post('salesman-portal/onboarding-sessions', request),
    patchOnboardingStep: (id: Id, step: string, changes: RequestBody) =>
      writes.patch(path`salesman-portal/onboarding-sessions/${id}/steps/${encoded(step)}`, changes),
    fetchMenuImportJobs: () => reads.get('salesman-portal/menu-import-jobs'),
    createMenuImportJob: (job: RequestBody) => writes.post('salesman-portal/menu-import-jobs', job),
    patchMenuImportJob: (id: Id, changes: RequestBody) =>
      writes.patch(path`salesman-portal/menu-import-jobs/${id}`, changes),

    fetchCommissions: () => reads.get('salesman-portal/commissions'),
    fetchPayouts: () => reads.get('salesman-portal/payouts'),
    fetchSuccessSignals: () => reads.get('salesman-portal/success'),
    fetchNotifications: () => reads.get('salesman-portal/notifications'),
    markNotificationRead: (id: Id) =>
      writes.patch(path`salesman-portal/notifications/${id}`, { read: true, status: 'READ' }),
  });
}
