/** What `--without NAME` takes out of the app, to show that the run can fail. */
export const SAFEGUARDS = {
  // An offline cash sale whose upload is repeated is booked twice.
  'upload-key': {
    file: 'packages/offline/src/sync/cash-sync.ts',
    text: 'recordCash(sale, ',
    replacement: 'recordCash({ ...sale, idempotencyKey: String(Math.random()) }, ',
  },
  // A restart during a payment takes the ticket away, paid or not.
  'restored-ticket': {
    file: 'packages/register/src/store-load/opening-ticket.ts',
    text: 'await loadRestaurantPosDraft(tenantSlug, storeId)',
    replacement: 'null',
  },
};
