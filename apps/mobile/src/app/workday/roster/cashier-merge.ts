/*
 * Holds the state of the merge sheet and carries the merge out. openMerge fills in a proposal,
 * choose and typeAdminPin change it, and submitMerge checks it, asks for consent and hands over to
 * performMerge. Target and admin are kept as ids and looked up in the roster at each use, so one
 * who has left the roster counts as not chosen.
 */
import { askToConfirm, authStore, createStore } from '@brivel/core';
import { digitsOf, failureMessage } from '@brivel/core/values';
import { toastMessage } from '@brivel/ui/messages';
import { adminsOf, type RosterList } from './roster-list';
import { createMergeRequest } from './roster-requests';
import { comparable, displayName, type RosterUser, shownName } from './roster-rules';

interface MergeState {
  /** Whose sales move away. The sheet is open while there is one. */
  readonly source: RosterUser | null;
  readonly targetId: number | null;
  readonly adminId: number | null;
  readonly adminPin: string;
  readonly mergeError: string | null;
  readonly merging: boolean;
}

/**
 * Serves as the first state and as the reset, so closing the sheet also wipes the typed admin PIN.
 */
const CLOSED: MergeState = {
  source: null,
  targetId: null,
  adminId: null,
  adminPin: '',
  mergeError: null,
  merging: false,
};

/** Moves the sales and tips of a duplicate cashier to another, with an admin's approval. */
export function createCashierMerge(list: RosterList) {
  const store = createStore(CLOSED);
  // Replaced each time the sheet opens and kept in between, so a retry after a failure goes
  // through the same request object.
  let sendMerge = createMergeRequest();
  const { getState, setState } = store;
  const nameOf = (user: RosterUser) => shownName(user, list.getState().businessType);

  function chosen() {
    const { users } = list.getState();
    const { source, targetId, adminId } = getState();
    return {
      source,
      target: users.find(({ id }) => id === targetId),
      admin: adminsOf(users).find(({ id }) => id === adminId),
    };
  }

  // Looks the choice up again, because the roster may have changed while the confirmation was
  // open.
  async function performMerge(): Promise<void> {
    const { source, target, admin } = chosen();
    if (!source || !target || !admin || getState().merging) return;
    // Set before the first await: from here a second submit returns at once and closeMerge does
    // nothing, so a failure still has an open sheet to appear in.
    setState({ merging: true, mergeError: null });
    try {
      await sendMerge({
        sourceUserId: source.id,
        targetUserId: target.id,
        adminUserId: admin.id,
        adminPin: getState().adminPin,
        reason: `Merged duplicate register user ${nameOf(source)} into ${nameOf(target)}.`,
      });
      toastMessage.successToast('Cashier sales merged.');
      await list.reload();
      setState(CLOSED);
    } catch (error) {
      setState({ merging: false, mergeError: failureMessage(error, 'Could not merge cashiers.') });
    }
  }

  // Local checks come first and report one missing entry at a time, so nobody is asked to
  // authorize or confirm an incomplete merge.
  async function submitMerge(): Promise<void> {
    const { source, target, admin } = chosen();
    if (!source || getState().merging) return;
    if (!target) return setState({ mergeError: 'Choose the cashier that should keep the combined sales.' });
    if (!admin) return setState({ mergeError: 'Choose an admin to approve this merge.' });
    // Typing keeps at most eight digits, so 4 to 8 pass: '12x3' is stored as '123' and refused
    // here.
    if (getState().adminPin.length < 4) return setState({ mergeError: 'Enter the approving admin PIN.' });
    if (!(await list.checkAdmin())) return;

    const isConfirmed = await askToConfirm({
      title: `Merge ${nameOf(source)}?`,
      message: `Sales and tip ownership will move to ${nameOf(target)}. Approved by ${nameOf(admin)}.`,
      confirm: 'Merge sales',
      cancel: 'Cancel',
      destructive: true,
    });
    if (isConfirmed) await performMerge();
  }

  return {
    getState,
    subscribe: store.subscribe,
    submitMerge,

    openMerge(source: RosterUser): void {
      const { users, businessType } = list.getState();
      const key = (user: RosterUser) => comparable(displayName(user, businessType));
      const others = users.filter(({ id }) => id !== source.id);
      const admins = adminsOf(users);
      // Proposes the namesake, compared in normalized form, or else the first other user. If the
      // source is alone in the roster, targetId becomes null.
      const target = others.find((user) => key(user) === key(source)) ?? others[0];
      // Prefers the signed-in account when it is among the admins, and otherwise takes the first
      // admin.
      const admin = admins.find(({ id }) => id === authStore.getState().profileId) ?? admins[0];
      sendMerge = createMergeRequest();
      setState({ ...CLOSED, source, targetId: target?.id ?? null, adminId: admin?.id ?? null });
    },

    choose: (choice: Partial<Pick<MergeState, 'targetId' | 'adminId'>>) => setState({ ...choice, mergeError: null }),
    typeAdminPin: (text: string) => setState({ adminPin: digitsOf(text).slice(0, 8), mergeError: null }),

    closeMerge(): void {
      if (!getState().merging) setState(CLOSED);
    },
  };
}

export type CashierMerge = ReturnType<typeof createCashierMerge>;
