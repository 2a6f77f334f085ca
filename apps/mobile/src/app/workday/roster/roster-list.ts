import { cashierApi } from '@brivel/api';
import { askToConfirm, authStore, createLatest, createStore, getActiveCashierSession, isAdminRole } from '@brivel/core';
import { failureMessage, trimmedText } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { isCannabisBusiness } from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui/messages';
import { rosterRepository } from './roster-repository';
import { deleteStaff } from './roster-requests';
import { type RosterUser, shownName, userRoleLabel } from './roster-rules';

export interface RosterListState {
  /** Null until it is known, or known to be missing; nothing is read or saved before. */
  readonly businessType: string | null;
  readonly users: readonly RosterUser[];
  readonly loading: boolean;
  readonly listError: string | null;
  readonly deletingId: number | null;
}

export const NO_STORE = 'Select a store before managing staff.';

export const staffWords = (businessType: string | null) =>
  isCannabisBusiness(businessType)
    ? { noun: 'employee', singular: 'Employee', plural: 'Employees' }
    : { noun: 'cashier', singular: 'Cashier', plural: 'Cashiers' };

export const adminsOf = (users: readonly RosterUser[]): RosterUser[] =>
  users.filter((user) => isAdminRole(userRoleLabel(user)));

export const isAdminViewer = (): boolean =>
  isAdminRole(authStore.getState().profileRole) || isAdminRole(getActiveCashierSession().cashierRole);

/** The staff of the signed-in store, and the admin's consent that every change of them needs. */
export function createRosterList(ensureAdminPin: () => Promise<boolean>) {
  const store = createStore<RosterListState>({
    businessType: authStore.getState().businessType || null,
    users: [],
    loading: true,
    listError: null,
    deletingId: null,
  });
  const { getState, setState } = store;
  const loads = createLatest();

  /** Null when the staff can't be read. The list says so, and the change that made it read again counts all the same. */
  async function reload(): Promise<readonly RosterUser[] | null> {
    const { storeId } = authStore.getState();
    const { businessType } = getState();
    const isCurrent = loads.hold();
    try {
      const users = storeId ? await rosterRepository.fetchUsers(storeId, businessType, { skipCache: true }) : [];
      if (isCurrent()) setState({ users, listError: null });
      return users;
    } catch (error) {
      const listError = failureMessage(error, `Could not load ${staffWords(businessType).noun}s.`);
      if (isCurrent()) setState({ listError });
      return null;
    }
  }

  async function load(): Promise<void> {
    const isCurrent = loads.begin();
    const account = authStore.getState();
    setState({ businessType: account.businessType || null, loading: true, listError: null });
    if (!account.businessType) {
      // Settings that can't be read give the restaurant's roster, like those that name no type.
      const settings = await cashierApi.accountSettings.getBasicInfo().catch(() => null);
      if (!isCurrent()) return;
      setState({ businessType: trimmedText(settings?.businessType) || 'restaurant' });
    }
    if (!account.storeId) return setState({ users: [], loading: false, listError: NO_STORE });

    const users = await reload();
    if (isCurrent()) setState({ loading: false, users: users ?? [] });
  }

  /** A refusal has been told in a toast. */
  async function checkAdmin(): Promise<boolean> {
    if (!isAdminViewer()) {
      toastMessage.warningToastWithClose('Admin role required to manage staff.');
      return false;
    }
    if (await ensureAdminPin()) return true;
    toastMessage.warningToastWithClose('Admin PIN required.');
    return false;
  }

  async function performDelete({ id }: RosterUser): Promise<void> {
    const { storeId } = authStore.getState();
    if (!storeId || !(await checkAdmin())) return;
    const { businessType } = getState();
    const { noun, singular } = staffWords(businessType);
    setState({ deletingId: id, listError: null });
    try {
      await deleteStaff(id, { storeId, businessType });
      toastMessage.successToast(`${singular} deleted.`);
      setState({ users: getState().users.filter((user) => user.id !== id) });
      await reload();
    } catch (error) {
      setState({ listError: failureMessage(error, `Could not delete ${noun}.`) });
    } finally {
      if (getState().deletingId === id) setState({ deletingId: null });
    }
  }

  return {
    getState,
    subscribe: store.subscribe,
    reload,
    checkAdmin,

    start(): Stop {
      void load();
      const stop = authStore.subscribe((now, before) => {
        if (now.storeId !== before.storeId || now.businessType !== before.businessType) void load();
      });
      return () => {
        loads.cancel();
        stop();
      };
    },

    async confirmDelete(user: RosterUser): Promise<void> {
      const isCurrent = loads.hold();
      const isConfirmed = await askToConfirm({
        title: `Delete ${shownName(user, getState().businessType)}?`,
        message: 'This removes them from the register user list.',
        confirm: 'Delete',
        cancel: 'Keep user',
        destructive: true,
      });
      if (isConfirmed && isCurrent()) await performDelete(user);
    },
  };
}

export type RosterList = ReturnType<typeof createRosterList>;
