import { createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { screensOf, WITHOUT_HEADER, type MainRoutes, type ScreenTable } from '../common';
import { useConnectivity } from '../connectivity';
import { RecoveryReviewRoute } from '../device-work';
import { GuestNavigator } from '../guests';
import { TransactionNavigator } from '../orders';
import { PosScreen } from '../register';
import { AdminNavigator, MenuNavigator, SettingsNavigator } from '../settings';
import { HOSTED_MAIN_SCREENS } from './hosted-main-routes';
import { TabBar, type Tab } from './tab-bar';

/** The app opens on the first. */
const SCREENS: ScreenTable<MainRoutes> = {
  POS: PosScreen,
  Guests: GuestNavigator,
  Transactions: TransactionNavigator,
  Settings: SettingsNavigator,
  Menu: MenuNavigator,
  Admin: AdminNavigator,
  Recovery: RecoveryReviewRoute,
  Service: RecoveryReviewRoute,
  ...HOSTED_MAIN_SCREENS,
};

/** The routes in the tab bar, in its order. */
const TABS: readonly Tab[] = [
  { name: 'POS', label: 'Register', icon: 'cart' },
  { name: 'Guests', label: 'Guests', icon: 'users' },
  { name: 'Transactions', label: 'Orders', icon: 'receipt' },
  { name: 'Recovery', label: 'Device work', icon: 'sync' },
  { name: 'Settings', label: 'Device', icon: 'device' },
];

export const NATIVE_RECOVERY_TABS = TABS.map(({ name }) => name);

/** No caller in the app. */
export const TABLET_MIN_WIDTH = 768;

const Tabs = createBottomTabNavigator<MainRoutes>();

export function MainNavigator() {
  useConnectivity();
  return (
    // Else Back would lead from a page without a tab to the register, and not to the guide that opened it.
    <Tabs.Navigator
      backBehavior="history"
      screenOptions={WITHOUT_HEADER}
      tabBar={(bar) => <TabBar {...bar} tabs={TABS} />}
    >
      {screensOf<MainRoutes>(Tabs, SCREENS)}
    </Tabs.Navigator>
  );
}
