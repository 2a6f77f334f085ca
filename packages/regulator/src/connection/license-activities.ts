import { brivelApi } from '@brivel/api';
import { errorMessage } from '@brivel/core/values';
import type { CardWork } from './card-work';
import { fetchSavedStatus } from './saved-status';

export const RLD_LICENSE_ACTIVITIES = [
  { code: 'RETAILER', label: 'Retailer' },
  { code: 'PRODUCER', label: 'Producer' },
  { code: 'MANUFACTURER', label: 'Manufacturer' },
  { code: 'COURIER', label: 'Courier' },
  { code: 'LABORATORY', label: 'Laboratory' },
  { code: 'CONSUMPTION_AREA', label: 'Consumption area' },
  { code: 'VERTICALLY_INTEGRATED', label: 'Vertically integrated' },
  { code: 'INTEGRATED_MICROBUSINESS', label: 'Integrated microbusiness' },
] as const;

const INTEGRATED = ['VERTICALLY_INTEGRATED', 'INTEGRATED_MICROBUSINESS'];

/** Each capability, with the activities of which any one gives it. */
const CAPABILITIES: Readonly<Record<string, readonly string[]>> = {
  RETAIL_DISPENSE: ['RETAILER', ...INTEGRATED],
  PACKAGE_LIFECYCLE: ['PRODUCER', ...INTEGRATED],
  MANUFACTURING: ['MANUFACTURER', ...INTEGRATED],
  COURIER: ['COURIER'],
  DELIVERY: ['COURIER'],
  LABORATORY: ['LABORATORY'],
};

function capabilitiesOf(declared: readonly string[]): string[] {
  return Object.entries(CAPABILITIES)
    .filter(([, activities]) => activities.some((activity) => declared.includes(activity)))
    .map(([capability]) => capability);
}

export function licenseActivities(card: CardWork) {
  function toggleLicenseType(code: string): void {
    const declared = card.getState().declaredLicenseTypes;
    const others = declared.filter((other) => other !== code);
    card.setState({ declaredLicenseTypes: declared.includes(code) ? others : [...declared, code] });
  }

  async function saveLicenseProfile(): Promise<void> {
    const { declaredLicenseTypes, licenseNumberText, licenseSaving } = card.getState();
    if (licenseSaving || declaredLicenseTypes.length === 0) return;
    const api = brivelApi.cannabisCompliance;
    await card.act({
      before: { licenseSaving: true, actionError: null },
      async steps(wait) {
        await wait(
          api.saveLicenseProfile(card.storeId, {
            declaredLicenseTypes,
            capabilities: capabilitiesOf(declaredLicenseTypes),
            licenseNumber: licenseNumberText.trim() || null,
            jurisdiction: 'NM',
          }),
        );
        card.setState({ status: await wait(fetchSavedStatus(card.storeId)) });
      },
      failed: (error) => ({ actionError: errorMessage(error, 'License profile could not be saved.') }),
      after: { licenseSaving: false },
    });
  }

  return {
    toggleLicenseType,
    saveLicenseProfile,
    typeLicenseNumber: (licenseNumberText: string): void => card.setState({ licenseNumberText }),
  };
}
