import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { screensOf, WITHOUT_HEADER, type ScreenTable, type SettingsRoutes } from '../common';
import { AccountScreen } from './account-screen';
import { HOSTED_SETTINGS_SCREENS } from './hosted-settings-routes';
import { SettingsHubScreen } from './settings-hub-screen';

const SCREENS: ScreenTable<SettingsRoutes> = {
  SettingsHub: SettingsHubScreen,
  Account: AccountScreen,
  ...HOSTED_SETTINGS_SCREENS,
};

const Stack = createNativeStackNavigator<SettingsRoutes>();

export function SettingsNavigator() {
  return (
    <Stack.Navigator initialRouteName="SettingsHub" screenOptions={WITHOUT_HEADER}>
      {screensOf<SettingsRoutes>(Stack, SCREENS)}
    </Stack.Navigator>
  );
}
