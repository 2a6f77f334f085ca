import { ThemeScope } from '@brivel/ui';
import { StackActions } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { ComponentProps } from 'react';
import { screensOf, WITHOUT_HEADER, type GuestRoutes, type ScreenTable } from '../common';
import { GuestDetailsScreen } from './details/guest-details-screen';
import { AddGuestScreen } from './form/add-guest-screen';
import { ClosedForNextCashier } from './frame/closed-for-next-cashier';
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

const layout: ComponentProps<typeof Stack.Navigator>['layout'] = ({ state, navigation, children }) => (
  <ClosedForNextCashier
    onClose={() => state.index > 0 && navigation.dispatch({ ...StackActions.popToTop(), target: state.key })}
  >
    {children}
  </ClosedForNextCashier>
);

export function GuestNavigator() {
  return (
    <ThemeScope theme={GUEST_THEME}>
      <Stack.Navigator screenOptions={WITHOUT_HEADER} layout={layout}>
        {screensOf<GuestRoutes>(Stack, SCREENS)}
      </Stack.Navigator>
    </ThemeScope>
  );
}
