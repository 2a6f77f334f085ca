export const policyTexts = {
  version: (businessType: string, version: string) => `${businessType} policy ${version}`.trim(),
  consents: {
    privacy: 'I accept the Privacy Policy.',
    terms: 'I accept the Terms of Service.',
    disclosures: 'I accept the required compliance disclosures.',
  },
};
