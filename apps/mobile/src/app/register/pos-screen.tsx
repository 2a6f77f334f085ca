import { useAuthStore } from '@brivel/core';
import {
  createRegisterKeeper,
  registerOwnerKey,
  type RegisterParts,
  type RestaurantPosOptions,
} from '@brivel/register';
import { isCannabisBusiness } from '@brivel/sale-rules';
import { loginWithTypedPassword, markOverlayPostPinPromptPending } from '../auth';
import type { NeedsSetup } from './product-setup/bundle-setup-flow';
import { RestaurantFoundationScreen, type KeptRegister } from './restaurant-foundation-screen';

export interface PosScreenParts {
  readonly createRestaurantPos: (parts: RegisterParts, options: RestaurantPosOptions) => KeptRegister;
  readonly automaticBundleProductNeedsSetup: NeedsSetup;
}

const DISPENSARY = { lockedCannabisRoomType: 'retail', workspaceLabel: 'Retail POS' } as const;

/** Makes the register tab, once for the app: its register outlives every showing of it. */
export function createPosScreen({ createRestaurantPos, automaticBundleProductNeedsSetup }: PosScreenParts) {
  const keeper = createRegisterKeeper((options) =>
    createRestaurantPos({ loginWithTypedPassword, markOverlayPostPinPromptPending }, options),
  );

  return function PosScreen() {
    const isCannabis = useAuthStore((account) => isCannabisBusiness(account.businessType));
    const owner = useAuthStore(registerOwnerKey);
    return (
      <RestaurantFoundationScreen
        key={`${owner} ${isCannabis}`}
        keeper={keeper}
        bundleProductNeedsSetup={automaticBundleProductNeedsSetup}
        {...(isCannabis && DISPENSARY)}
      />
    );
  };
}
