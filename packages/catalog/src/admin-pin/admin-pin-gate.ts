import { cashierApi, type SessionRecord } from '@brivel/api';
import {
  authStore,
  captureOfflineOwner,
  createStore,
  isAdminRole,
  isRavevureVovedoTenant,
  type OfflineOwner,
  type ReadableStore,
} from '@brivel/core';
import { asList, trimmedText } from '@brivel/core/values';

export interface AdminPinOptions {
  /** Asks in the operator's own business too. */
  readonly forceFresh?: boolean;
}

/** The open question. Both answers belong to this one request, and do nothing to a later one. */
export interface AdminPinPrompt {
  /** Whether the PIN was accepted. Never fails. */
  readonly submit: (pin: string) => Promise<boolean>;
  readonly close: () => void;
}

export interface AdminPinGate extends ReadableStore<{ readonly prompt: AdminPinPrompt | null }> {
  /** True when the operation may go ahead. An earlier PIN is never reused. */
  readonly ensureAdminPin: (options?: AdminPinOptions) => Promise<boolean>;
  /** Refuses a pending request: for the screen that owns the gate, when it closes. */
  readonly cancel: () => void;
}

function isOperatorTenant(): boolean {
  return isRavevureVovedoTenant(authStore.getState().tenantSlug);
}

function roleOf(session: SessionRecord): string {
  return [session.userRole, ...asList(session.roles)].map(trimmedText).find(Boolean) ?? '';
}

/** The reply is a whole sign-in, of which only the role is read: who works the register doesn't change. */
async function isAdminPin(pin: string): Promise<boolean> {
  try {
    return isAdminRole(roleOf(await cashierApi.auth.loginWithPin(pin)));
  } catch {
    // A PIN that could not be checked consents to nothing, and the prompt says so.
    return false;
  }
}

/** Asks for an administrator's consent while someone else works the register. One request waits at a time. */
export function createAdminPinGate(): AdminPinGate {
  const store = createStore<{ readonly prompt: AdminPinPrompt | null }>({ prompt: null });
  const cancel = () => store.getState().prompt?.close();

  function promptFor(owner: OfflineOwner, answer: (consent: boolean) => void): AdminPinPrompt {
    const isPending = () => store.getState().prompt === prompt;
    const mayConsent = () => isPending() && owner.isCurrent();
    function finish(consent: boolean): void {
      if (!isPending()) return;
      store.setState({ prompt: null });
      answer(consent);
    }
    const prompt: AdminPinPrompt = {
      async submit(pin) {
        const accepted = mayConsent() && (await isAdminPin(pin)) && mayConsent();
        if (accepted) finish(true);
        return accepted;
      },
      close: () => finish(false),
    };
    return prompt;
  }

  async function ensureAdminPin({ forceFresh = false }: AdminPinOptions = {}): Promise<boolean> {
    if (!forceFresh && isOperatorTenant()) return true;
    cancel();
    const owner = captureOfflineOwner();
    if (!owner.isCurrent()) return false;
    return new Promise((answer) => store.setState({ prompt: promptFor(owner, answer) }));
  }

  return { getState: store.getState, subscribe: store.subscribe, ensureAdminPin, cancel };
}
