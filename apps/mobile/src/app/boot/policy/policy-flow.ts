import { onboardingRepository, type LegalPolicyBundle, type LegalText } from '@brivel/api';
import { createStore } from '@brivel/core';
import { failureMessage } from '@brivel/core/values';

export type Consent = 'privacy' | 'terms' | 'disclosures';

export interface PolicyState {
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

export function createPolicyFlow() {
  const store = createStore<PolicyState>({
    given: { privacy: false, terms: false, disclosures: false },
    submitting: false,
    error: null,
  });

  async function accept(bundle: LegalPolicyBundle | null, onAccepted: () => void): Promise<void> {
    const { given, submitting } = store.getState();
    if (!bundle || submitting || !canAccept(bundle, given)) return;
    store.setState({ submitting: true, error: null });
    try {
      // The disclosures are either accepted by now, or there are none.
      await onboardingRepository.acceptLegalPolicy(bundle.bundleVersion, true);
      onAccepted();
    } catch (error) {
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
