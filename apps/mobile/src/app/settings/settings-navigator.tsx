import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { WITHOUT_HEADER } from '../navigation/navigator-options';
import { AccountScreen } from './account-screen';
import { HOSTED_SETTINGS_SCREENS } from './hosted-settings-routes';
import { SettingsHubScreen } from './settings-hub-screen';

const SCREENS = { SettingsHub: SettingsHubScreen, Account: AccountScreen, ...HOSTED_SETTINGS_SCREENS };

const Stack = createNativeStackNavigator();

export function SettingsNavigator() {
  return (
    <Stack.Navigator initialRouteName="SettingsHub" screenOptions={WITHOUT_HEADER}>
      {Object.entries(SCREENS).map(([name, component]) => (
        <Stack.Screen key={name} name={name} component={component} />
      ))}
    </Stack.Navigator>
  );
}
