import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { screensOf, WITHOUT_HEADER, type ScreenTable, type SettingsRoutes } from '../common';
import { HELP_SCREENS } from '../help';
import { CustomerDisplaySettingsScreen } from '../customer-display';
import { createCardDeviceScreen, DeviceNetworkScreen, SetupTerminalScreen, StripeConnectScreen } from '../payments';
import { PrinterDiagnosticsScreen, PrintersScreen } from '../printers';
import { AccountScreen } from './account-screen';
import { HOSTED_SETTINGS_SCREENS } from './hosted-settings-routes';
import { LabelDesignerSettingsScreen } from './label-designer/label-designer-screen';
import { PrintTemplatesScreen } from './print-templates/print-templates-screen';
import { ScaleSettingsScreen } from './scale/scale-settings-screen';
import { ScannersScreen } from './scanners/scanners-screen';
import { SettingsHubScreen } from './settings-hub-screen';

const SCREENS: ScreenTable<SettingsRoutes> = {
  SettingsHub: SettingsHubScreen,
  StripeConnect: createCardDeviceScreen(StripeConnectScreen),
  SetupTerminal: createCardDeviceScreen(SetupTerminalScreen),
  DeviceNetwork: DeviceNetworkScreen,
  Printers: PrintersScreen,
  PrintTemplates: PrintTemplatesScreen,
  LabelDesigner: LabelDesignerSettingsScreen,
  PrinterDiagnostics: PrinterDiagnosticsScreen,
  Scanners: ScannersScreen,
  ScaleSettings: ScaleSettingsScreen,
  Account: AccountScreen,
  CustomerDisplay: CustomerDisplaySettingsScreen,
  ...HELP_SCREENS,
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
