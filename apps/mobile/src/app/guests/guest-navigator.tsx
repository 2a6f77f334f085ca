import { ThemeScope } from '@brivel/ui';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { screensOf, WITHOUT_HEADER, type GuestRoutes, type ScreenTable } from '../common';
import { GuestDetailsScreen } from './details/guest-details-screen';
import { AddGuestScreen } from './form/add-guest-screen';
import { GUEST_THEME } from './frame/guest-theme';
import { GuestOrderHistoryScreen } from './history/guest-order-history-screen';
import { IdScannerScreen } from './id-scanner/id-scanner-screen';
import { GuestListScreen } from './list/guest-list-screen';

const SCREENS: ScreenTable<GuestRoutes> = {
  GuestList: GuestListScreen,
  AddGuest: AddGuestScreen,
  GuestDetails: GuestDetailsScreen,
  IdScanner: IdScannerScreen,
  GuestOrderHistory: GuestOrderHistoryScreen,
};

const Stack = createNativeStackNavigator<GuestRoutes>();

export function GuestNavigator() {
  return (
    <ThemeScope theme={GUEST_THEME}>
      <Stack.Navigator screenOptions={WITHOUT_HEADER}>{screensOf<GuestRoutes>(Stack, SCREENS)}</Stack.Navigator>
    </ThemeScope>
  );
}
