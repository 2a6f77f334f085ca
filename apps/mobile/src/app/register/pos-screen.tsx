import { useAuthStore } from '@brivel/core';
import {
  automaticBundleProductNeedsSetup,
  createRegisterKeeper,
  createRestaurantPos,
  registerOwnerKey,
} from '@brivel/register';
import { isCannabisBusiness } from '@brivel/sale-rules';
import { changeAccount, loginWithTypedPassword } from '../auth';
import { signOutBlocker } from '../session';
import { RestaurantFoundationScreen } from './restaurant-foundation-screen';

const DISPENSARY = { lockedCannabisRoomType: 'retail', workspaceLabel: 'Retail POS' } as const;

/** One for the app: the register outlives every showing of its tab. */
const keeper = createRegisterKeeper((options) =>
  createRestaurantPos({ loginWithTypedPassword, changeAccount, signOutBlocker }, options),
);

export function PosScreen() {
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
}
