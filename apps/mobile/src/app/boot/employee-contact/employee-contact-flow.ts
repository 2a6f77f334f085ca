import { brivelApi, hasEmployeeEmail, hasEmployeeMobile, type OwnContactRequest, type UserRecord } from '@brivel/api';
import { authStore, createLatest, createStore, isValidEmail, normalizeRole, workspaceStore } from '@brivel/core';
import { failureMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';

interface ContactEntries {
  readonly email: string;
  readonly phone: string;
}

export interface EmployeeContactState extends ContactEntries {
  /** The record that lacks something. The dialog shows while there is one. */
  readonly profile: UserRecord | null;
  readonly error: string;
  readonly saving: boolean;
}

const HIDDEN: EmployeeContactState = { profile: null, email: '', phone: '', error: '', saving: false };
const SCHEDULED_ROLES = ['cashier', 'employee', 'manager'];
const MIN_PHONE_DIGITS = 7;

/** One for the process: the prompt comes and goes with the navigator, the answer holds for the whole sign-in. */
let dismissedToken: string | null = null;

const isComplete = (profile: UserRecord): boolean => hasEmployeeEmail(profile) && hasEmployeeMobile(profile);

/** While another cashier works the register, the person in front of it is not the account's. */
function isEligible(): boolean {
  const { isAuthenticated, profileId, profileRole } = authStore.getState();
  const { selectedCashierId } = workspaceStore.getState();
  if (!isAuthenticated || !profileId || !SCHEDULED_ROLES.includes(normalizeRole(profileRole))) return false;
  return selectedCashierId === null || selectedCashierId === profileId;
}

function accountKey(): string {
  const { token, profileId } = authStore.getState();
  return `${token}:${profileId}`;
}

/** The entries that the profile lacks, or null when one of them is unusable. */
function missingContact(profile: UserRecord, { email, phone }: ContactEntries): OwnContactRequest | null {
  const needsEmail = !hasEmployeeEmail(profile);
  const needsPhone = !hasEmployeeMobile(profile);
  if (needsEmail && !isValidEmail(email)) return null;
  if (needsPhone && phone.replace(/\D/g, '').length < MIN_PHONE_DIGITS) return null;
  return { ...(needsEmail && { emailId: email.trim() }), ...(needsPhone && { mobileNumber: phone.trim() }) };
}

export function createEmployeeContactFlow() {
  const store = createStore(HIDDEN);
  let isRunning = false;
  let situation: string | null = null;
  const checks = createLatest();

  async function askIfMissing(): Promise<void> {
    const isCurrent = checks.begin();
    const { isAuthenticated, token, profileId } = authStore.getState();
    store.setState(HIDDEN);
    if (!isAuthenticated) dismissedToken = null;
    if (!isEligible() || token === dismissedToken) return;

    // The question can wait for the next sign-in.
    const profile = await brivelApi.workspace.fetchOwnContact().catch(() => null);
    if (!isCurrent() || profile?.id !== profileId || isComplete(profile)) return;
    store.setState({ ...HIDDEN, profile });
  }

  function askOnChange(): void {
    const now = JSON.stringify([isEligible(), accountKey(), authStore.getState().isAuthenticated]);
    if (now === situation) return;
    situation = now;
    void askIfMissing();
  }

  function dismiss(): void {
    dismissedToken = authStore.getState().token;
    store.setState(HIDDEN);
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    edit: (change: Partial<ContactEntries>): void => store.setState(change),

    start(): Stop {
      const subscriptions = [authStore.subscribe(askOnChange), workspaceStore.subscribe(askOnChange)];
      isRunning = true;
      askOnChange();
      return () => {
        isRunning = false;
        situation = null;
        checks.cancel();
        for (const stop of subscriptions) stop();
      };
    },

    async save(): Promise<void> {
      const state = store.getState();
      if (!state.profile || state.saving) return;
      const contact = missingContact(state.profile, state);
      if (!contact) return store.setState({ error: 'Please enter a valid email address and phone number.' });

      const account = accountKey();
      const isCurrent = () => isRunning && accountKey() === account;
      store.setState({ saving: true, error: '' });
      try {
        const saved = await brivelApi.workspace.completeOwnContact(contact, isCurrent, state.profile.id);
        if (!isCurrent()) return;
        if (!isComplete(saved)) throw new Error('Please add both your email and phone number.');
        dismiss();
      } catch (error) {
        if (isCurrent())
          store.setState({
            saving: false,
            error: failureMessage(error, 'Could not save contact details. Please try again.'),
          });
      }
    },

    skip: (): void => {
      if (!store.getState().saving) dismiss();
    },
  };
}
