import type { LegalAcceptanceStatus, LegalPolicyBundle } from '@brivel/api';
import { isCannabisBusinessType } from '@brivel/core/rules';
import { textOf } from '@brivel/core/values';
import { route } from '@brivel/demo';
import { askDemo, demoAnswerWith, type StaffRequest, type StaffRoute } from '../demo-bridge';

const legalText = (title: string) => ({ title, contentMarkdown: `${title} of the test service. It binds nobody.` });

function activePolicy({ business: { settings, policyVersion }, query }: StaffRequest): LegalPolicyBundle {
  return {
    bundleVersion: policyVersion,
    businessType: textOf(settings.businessType).toUpperCase(),
    locale: query.get('locale'),
    requiresAcceptance: true,
    sections: [legalText('Privacy Policy'), legalText('Terms of Service')],
    disclosures: isCannabisBusinessType(settings.businessType) ? [legalText('Cannabis Compliance Disclosure')] : [],
  };
}

function acceptanceStatus({ business: { policyVersion, acceptedPolicy } }: StaffRequest): LegalAcceptanceStatus {
  const accepted = acceptedPolicy?.version === policyVersion;
  return {
    accepted,
    currentBundleVersion: policyVersion,
    acceptedBundleVersion: acceptedPolicy?.version ?? null,
    acceptedAt: acceptedPolicy?.at ?? null,
    requiresReacceptance: acceptedPolicy !== null && !accepted,
  };
}

function acceptPolicy(request: StaffRequest): LegalAcceptanceStatus {
  const { business, body } = request;
  if (body.bundleVersion !== business.policyVersion) throw new Error('The policy has changed. Review it again.');
  if (![body.acceptedPrivacy, body.acceptedTerms, body.acceptedDisclosures].every((answer) => answer === true)) {
    throw new Error('Every part of the policy must be accepted.');
  }
  business.acceptedPolicy = { version: business.policyVersion, at: Date.now() };
  return acceptanceStatus(request);
}

/** The terms are the only setting that every run of the setup wizard writes, so they mark its end. */
function saveConfiguration(request: StaffRequest): unknown {
  const { business, body } = request;
  if (body.parameter === 'terms_and_conditions' && body.value === '1') business.onboardingComplete = true;
  return askDemo(request);
}

const accountSetting = (word: string, field: string): StaffRoute =>
  route('PATCH', `account-settings/${word}/{text}`, ({ business }, value) =>
    Object.assign(business.settings, { [field]: decodeURIComponent(value) }),
  );

/** From a new account to one that may sell: its profile, its setup and the policy. */
export const onboardingRoutes: readonly StaffRoute[] = [
  route('GET', 'account-settings', (request) => demoAnswerWith(request, request.business.settings)),
  route('PUT', 'account-settings', ({ business, body }) => Object.assign(business.settings, body)),
  accountSetting('name', 'restaurantName'),
  accountSetting('business-type', 'businessType'),
  route('GET', 'tenant-access/status', (request) => {
    const { onboardingComplete, settings } = request.business;
    return demoAnswerWith(request, { onboardingComplete, businessType: settings.businessType, message: null });
  }),
  route('PUT', 'configuration', saveConfiguration),

  route('GET', 'legal/policies/active', activePolicy),
  route('GET', 'legal/policies/acceptance-status', acceptanceStatus),
  route('POST', 'legal/policies/acceptance', acceptPolicy),
];
