import { brivelApi, type CashierMergeRequest, type RosterUserPayload } from '@brivel/api';
import { generatePassword } from './generate-password';
import { type RosterUser, selectRosterEndpoint, type StoredBusinessType } from './roster-rules';

function callsFor(type: StoredBusinessType) {
  const { workspace } = brivelApi;
  return selectRosterEndpoint(type) === 'employee'
    ? {
        list: workspace.fetchEmployeesForStore,
        create: workspace.createEmployee,
        update: workspace.updateEmployee,
        remove: workspace.deleteEmployee,
      }
    : {
        list: workspace.fetchCashiersForStore,
        create: workspace.createCashier,
        update: workspace.updateCashier,
        remove: workspace.deleteCashier,
      };
}

function requireCreatePin({ pin }: RosterUserPayload): string {
  if (!pin) throw new Error('PIN is required to create a roster user.');
  return pin;
}

export const rosterRepository = {
  async fetchUsers(
    storeId: number,
    type: StoredBusinessType,
    options?: { readonly skipCache?: boolean },
  ): Promise<RosterUser[]> {
    // The service may also say "none" with nothing at all.
    const users = (await callsFor(type).list(storeId, options)) ?? [];
    if (!Array.isArray(users)) throw new Error('The staff list could not be read.');
    return users;
  },

  /** Staff sign in with their PIN. The password that an account must have is neither shown nor stored. */
  async createUser(
    storeId: number,
    type: StoredBusinessType,
    payload: RosterUserPayload,
    { key, password = generatePassword() }: { readonly key?: string; readonly password?: string } = {},
  ): Promise<void> {
    await callsFor(type).create({ ...payload, storeId, pin: requireCreatePin(payload), password }, key);
  },

  updateUser: (storeId: number, type: StoredBusinessType, id: number, payload: RosterUserPayload): Promise<void> =>
    callsFor(type).update({ ...payload, id, storeId }),

  deleteUser: (id: number, type: StoredBusinessType, key?: string): Promise<unknown> => callsFor(type).remove(id, key),

  mergeCashiers: (request: CashierMergeRequest, key?: string): Promise<void> =>
    brivelApi.workspace.mergeCashier(request, key),
};
