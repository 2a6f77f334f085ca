/*
 * Runs the register's PIN prompt from question to answer. `ask` opens it and returns a promise
 * that stays pending until `close` answers it. In between, `submit` has the PIN checked by the
 * service or, offline, by the prepared operator, and closes the prompt with true on success. A
 * wrong PIN leaves it open with an error for another try. An answer counts only if cashier,
 * sign-in, store and prompt are still those of the submission.
 */
import { brivelApi } from '@brivel/api';
import { actingCashierId, connectivityStore, createStore, lockNativeRegister, signInKey } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { authenticateOfflineOperator } from '@brivel/offline';
import { makeRequestKey } from '@brivel/sale-rules';
import type { RegisterWrites } from '../actions/action-context.types';
import { storeIdOf } from '../state/store-facts';
import { authorizationLines, authorizedSaleKey } from './authorizations';
import { isRegisterUnlockedFor } from './register-access';

export const PIN_FAILED = 'PIN verification failed.';

/** Before a tender, or some time after a sale. */
export type SalePinMode = 'sale' | 'reauth';

export interface SalePinPromptState {
  /** Null while no prompt is open. */
  readonly mode: SalePinMode | null;
  readonly busy: boolean;
  readonly error: string | null;
}

interface OpenPrompt {
  readonly mode: SalePinMode;
  readonly answer: (verified: boolean) => void;
}

/** Who entered the PIN. `assertSame` fails once someone else is at the register, whatever the answer was. */
interface Submission {
  readonly pin: string;
  readonly cashierId: number;
  readonly assertSame: () => void;
}

async function verifyOffline({ pin, cashierId, assertSame }: Submission): Promise<void> {
  // `finally` runs the check after success and failure alike, and an error it throws replaces the
  // outcome.
  const operator = await authenticateOfflineOperator(pin).finally(assertSame);
  if (operator.cashierId !== cashierId) throw new Error('This offline PIN belongs to another employee.');
}

async function verifyWithService({ pin, cashierId, assertSame }: Submission): Promise<void> {
  const check = await brivelApi.posPolicy.verifyCashierPin(cashierId, pin).finally(assertSame);
  // Only an explicit false means that no PIN is configured, while `valid` must be exactly true: an
  // empty reply therefore counts as a wrong PIN.
  if (check?.hasPin === false) throw new Error('The acting cashier does not have a PIN configured.');
  if (check?.valid !== true) throw new Error('PIN is incorrect.');
}

/** The one prompt in which the acting cashier enters a PIN. The PIN passes through and is kept nowhere. */
export function createSalePinPrompt(register: Pick<RegisterWrites, 'snapshotRef' | 'ticketRef' | 'stampTicket'>) {
  const store = createStore<SalePinPromptState>({ mode: null, busy: false, error: null });
  let open: OpenPrompt | null = null;
  const storeId = () => storeIdOf(register.snapshotRef.current);

  /** False at once while another prompt is open. */
  function ask(mode: SalePinMode): Promise<boolean> {
    if (open) return Promise.resolve(false);
    return new Promise((answer) => {
      open = { mode, answer };
      store.setState({ mode, error: null });
    });
  }

  function close(verified: boolean): void {
    // `closed` keeps the answer function after `open` is emptied. With no prompt open, nobody is
    // answered and only the state is reset.
    const closed = open;
    open = null;
    store.setState({ mode: null, error: null });
    closed?.answer(verified);
  }

  function holdIdentity(prompt: OpenPrompt, cashierId: number): () => void {
    const identity = () => JSON.stringify([actingCashierId(), signInKey(), storeId()]);
    const captured = identity();
    return () => {
      // A lock ends the prompt, so the waiting payment gets false. A mere change of identity,
      // below, leaves it open with the error.
      if (!isRegisterUnlockedFor(cashierId)) {
        lockNativeRegister();
        close(false);
        throw new Error('The register locked. Enter your employee PIN and open POS again.');
      }
      // Comparing the prompt object also catches one that was closed and asked again for the same
      // cashier while the request ran.
      if (open !== prompt || identity() !== captured) {
        throw new Error('The signed-in employee or register changed. Enter your PIN again.');
      }
    };
  }

  async function authorizeSale({ pin, cashierId, assertSame }: Submission): Promise<void> {
    const store = storeId();
    if (store === null) throw new Error('Store bootstrap must finish before PIN authorization.');
    const { cart } = register.ticketRef.current;
    if (cart.length === 0) throw new Error('Add at least one product before authorizing the sale.');

    const request = brivelApi.posPolicy.authorizeSalePin({
      userId: cashierId,
      pin,
      storeId: store,
      requestKey: makeRequestKey('mobile-sale'),
      lines: authorizationLines(cart),
    });
    // The identity is checked before the stamp, so a late grant for somebody else never reaches
    // the ticket.
    const granted = await request.finally(assertSame);
    if (!granted?.authorizationToken) throw new Error(PIN_FAILED);
    register.stampTicket({
      saleAuthorizationId: granted.id,
      saleAuthorizationToken: granted.authorizationToken,
      saleFingerprint: granted.saleFingerprint,
      saleAuthorizationExpiresAt: granted.expiresAt,
      // Of the cart that was asked about: a cart that changed meanwhile is asked about again.
      saleAuthorizationCartKey: authorizedSaleKey(cashierId, cart),
    });
  }

  async function submit(pin: string): Promise<void> {
    const prompt = open;
    // A second press during a running check is ignored, so it sends no second request.
    if (!prompt || store.getState().busy) return;
    const cashierId = actingCashierId();
    if (cashierId === null) return store.setState({ error: 'Select an acting cashier before entering a PIN.' });

    const assertSame = holdIdentity(prompt, cashierId);
    const online = prompt.mode === 'sale' ? authorizeSale : verifyWithService;
    // Offline both modes check the operator's PIN, and the ticket gets no sale authorisation.
    const verify = connectivityStore.isConnected() ? online : verifyOffline;
    store.setState({ busy: true, error: null });
    try {
      // Checked once before anything is sent, so a register that is already locked doesn't send
      // the PIN at all.
      assertSame();
      await verify({ pin, cashierId, assertSame });
      close(true);
    } catch (error) {
      store.setState({ error: errorMessage(error, PIN_FAILED) });
    } finally {
      store.setState({ busy: false });
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    ask,
    submit,
    /** The prompt after a sale is the lock, and can't be cancelled. */
    cancel(): void {
      // Refused while a check is running, so that its answer still finds its prompt.
      if (open?.mode === 'sale' && !store.getState().busy) close(false);
    },
    // Ends the prompt in either mode. A check still running then fails in `assertSame`.
    goOnBreak(): void {
      lockNativeRegister('break');
      close(false);
    },
    // Unlike `cancel`, this also ends the prompt after a sale and one whose check is running.
    abandon: () => close(false),
  };
}

/** What the prompt's view is given. */
export type SalePinPrompt = Omit<ReturnType<typeof createSalePinPrompt>, 'ask' | 'abandon'>;
