import { defineTexts, useTexts } from '@brivel/core';
import { createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { useConnectivity } from '../connectivity/use-connectivity';
import { AdminNavigator } from '../settings/admin-navigator';
import { MenuNavigator } from '../settings/menu-navigator';
import { SettingsNavigator } from '../settings/settings-navigator';
import { HOSTED_MAIN_SCREENS } from './hosted-main-routes';
import { WITHOUT_HEADER } from './navigator-options';
import { TabBar } from './tab-bar';

/** The routes in the tab bar, in its order. The app opens on the first. */
const TABS = [{ name: 'Settings', icon: 'device', component: SettingsNavigator }] as const;
const ROUTES_WITHOUT_TAB = { Menu: MenuNavigator, Admin: AdminNavigator, ...HOSTED_MAIN_SCREENS };

export const NATIVE_RECOVERY_TABS = TABS.map(({ name }) => name);

const tabLabels = defineTexts({
  en: { Settings: 'Device' },
  es: { Settings: 'Dispositivo' },
});

const Tabs = createBottomTabNavigator();

export function MainNavigator() {
  useConnectivity();
  const labels = useTexts(tabLabels);
  const tabs = TABS.map(({ name, icon }) => ({ name, icon, label: labels[name] }));
  return (
    <Tabs.Navigator screenOptions={WITHOUT_HEADER} tabBar={(bar) => <TabBar {...bar} tabs={tabs} />}>
      {TABS.map(({ name, component }) => (
        <Tabs.Screen key={name} name={name} component={component} />
      ))}
      {Object.entries(ROUTES_WITHOUT_TAB).map(([name, component]) => (
        <Tabs.Screen key={name} name={name} component={component} />
      ))}
    </Tabs.Navigator>
  );
}
