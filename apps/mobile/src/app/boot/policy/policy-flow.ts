import { onboardingRepository, wasRefused, type LegalPolicyBundle, type LegalText } from '@brivel/api';
import { createStore } from '@brivel/core';
import { failureMessage } from '@brivel/core/values';

export type Consent = 'privacy' | 'terms' | 'disclosures';

export interface PolicyState {
  /** Takes the place of the one that was shown, once the service has refused that. */
  readonly newerBundle: LegalPolicyBundle | null;
  readonly given: Readonly<Record<Consent, boolean>>;
  readonly submitting: boolean;
  readonly error: string | null;
}

export function legalTextsOf(bundle: LegalPolicyBundle): LegalText[] {
  return [...(bundle.sections ?? []), ...(bundle.disclosures ?? [])];
}

export function consentsFor(bundle: LegalPolicyBundle | null): Consent[] {
  return bundle?.disclosures?.length ? ['privacy', 'terms', 'disclosures'] : ['privacy', 'terms'];
}

export function canAccept(bundle: LegalPolicyBundle | null, given: PolicyState['given']): boolean {
  return bundle !== null && consentsFor(bundle).every((consent) => given[consent]);
}

const NOTHING_GIVEN = { privacy: false, terms: false, disclosures: false };

export function createPolicyFlow() {
  const store = createStore<PolicyState>({
    newerBundle: null,
    given: NOTHING_GIVEN,
    submitting: false,
    error: null,
  });

  /** What was accepted was the old text. */
  async function showNewerThan({ bundleVersion }: LegalPolicyBundle): Promise<void> {
    const { bundle } = await onboardingRepository.fetchLegalGate(undefined, { skipCache: true });
    if (bundle && bundle.bundleVersion !== bundleVersion) store.setState({ newerBundle: bundle, given: NOTHING_GIVEN });
  }

  async function accept(bundle: LegalPolicyBundle | null, onAccepted: () => void): Promise<void> {
    const { given, submitting } = store.getState();
    if (!bundle || submitting || !canAccept(bundle, given)) return;
    store.setState({ submitting: true, error: null });
    try {
      // The disclosures are either accepted by now, or there are none.
      await onboardingRepository.acceptLegalPolicy(bundle.bundleVersion, true);
      onAccepted();
    } catch (error) {
      if (wasRefused(error)) await showNewerThan(bundle);
      store.setState({ error: failureMessage(error, 'Could not save legal acceptance.') });
    }
    store.setState({ submitting: false });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    accept,
    setConsent(consent: Consent, isGiven: boolean): void {
      store.setState({ given: { ...store.getState().given, [consent]: isGiven } });
    },
  };
}
