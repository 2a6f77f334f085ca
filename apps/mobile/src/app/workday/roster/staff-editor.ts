import type { RosterUserPayload } from '@brivel/api';
import { authStore, connectivityStore, createStore, isAdminRole } from '@brivel/core';
import { failureMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { toastMessage } from '@brivel/ui/messages';
import {
  emptyRosterForm,
  formFromRosterUser,
  type RosterForm,
  type RosterFormMode,
  validateRosterForm,
} from './roster-form';
import { type RosterList, staffWords } from './roster-list';
import { rosterRepository } from './roster-repository';
import { createStaff } from './roster-requests';
import { defaultRoleForBusiness, type RosterUser } from './roster-rules';

export interface StaffEditorState {
  /** Null while the form is closed. */
  readonly mode: RosterFormMode | null;
  readonly editingUser: RosterUser | null;
  readonly form: RosterForm;
  readonly formError: string | null;
  readonly saving: boolean;
}

/** The one form that the lock card opens, without the roster around it. */
export interface QuickCreate {
  readonly onClose: () => void;
  readonly onCreated: () => void;
}

const CLOSED = { mode: null, editingUser: null, formError: null } as const;

function accountKey(): string {
  const { tenantSlug, token, storeId, profileId } = authStore.getState();
  return JSON.stringify([tenantSlug, token, storeId, profileId]);
}

/** The form in which a user is added or edited. */
export function createStaffEditor(list: RosterList, quick?: QuickCreate) {
  const defaultRole = () => defaultRoleForBusiness(list.getState().businessType);
  const store = createStore<StaffEditorState>({
    ...CLOSED,
    mode: quick ? 'create' : null,
    form: emptyRosterForm(defaultRole()),
    saving: false,
  });
  const { getState, setState } = store;
  const edit = (change: Partial<RosterForm>) => setState({ form: { ...getState().form, ...change }, formError: null });
  const openedFor = accountKey();
  let isMounted = false;

  const quickCreateIsCurrent = () =>
    isMounted &&
    accountKey() === openedFor &&
    isAdminRole(authStore.getState().profileRole) &&
    connectivityStore.isConnected();
  const mayGoOn = () => !quick || quickCreateIsCurrent();

  async function send(storeId: number, payload: RosterUserPayload): Promise<void> {
    const { businessType, users } = list.getState();
    const { editingUser } = getState();
    if (!(await list.checkAdmin()) || !mayGoOn()) return;

    const asked = { storeId, businessType, payload };
    const sent = editingUser
      ? await rosterRepository.updateUser(storeId, businessType, editingUser.id, payload)
      : await createStaff(asked, { users, isShown: !quick });
    if (!mayGoOn()) return;
    if (sent && sent !== asked) {
      const { firstName } = sent.payload;
      toastMessage.warningToastWithClose(`${firstName} was created with the details and the PIN that were sent first.`);
    } else {
      const label = quick ? 'Employee' : staffWords(businessType).singular;
      toastMessage.successToast(`${label} ${editingUser ? 'updated' : 'created'}.`);
    }
    if (!quick) await list.reload();
    setState(CLOSED);
    quick?.onCreated();
  }

  async function saveForm(): Promise<void> {
    const { mode, form, saving } = getState();
    const { storeId } = authStore.getState();
    const { businessType } = list.getState();
    if (!storeId || !mode || saving) return;
    if (quick && (!businessType || !quickCreateIsCurrent())) {
      return setState({ formError: 'Reconnect to the same workspace and store before creating an employee.' });
    }
    const checked = validateRosterForm(form, mode);
    if (!checked.ok) return setState({ formError: checked.message });

    setState({ saving: true, formError: null });
    try {
      await send(storeId, checked.payload);
    } catch (error) {
      const fallback = `Could not ${mode === 'edit' ? 'update' : 'create'} ${staffWords(businessType).noun}.`;
      if (mayGoOn()) setState({ formError: failureMessage(error, fallback) });
    } finally {
      setState({ saving: false });
    }
  }

  return {
    getState,
    subscribe: store.subscribe,
    edit,
    saveForm,

    start(): Stop {
      isMounted = true;
      // The quick form is open before the business type is known; its role can't be chosen until then.
      const stop = list.subscribe((now, before) => {
        if (quick && now.businessType && !before.businessType) edit({ role: defaultRole() });
      });
      return () => {
        isMounted = false;
        stop();
      };
    },

    openCreate: () => setState({ ...CLOSED, mode: 'create', form: emptyRosterForm(defaultRole()) }),
    openEdit: (editingUser: RosterUser) =>
      setState({ mode: 'edit', editingUser, form: formFromRosterUser(editingUser, defaultRole()), formError: null }),

    closeForm(): void {
      if (getState().saving) return;
      setState(CLOSED);
      quick?.onClose();
    },
  };
}

export type StaffEditor = ReturnType<typeof createStaffEditor>;
