import { setNativeTheme, useNativeThemeMode } from '@brivel/core';
import { Card, ListRow, ListSection, Screen, Segmented, Text, toastMessage } from '@brivel/ui';
import { ABOVE_TAB_BAR, useAppNavigation, type SettingsRoutes } from '../common';
import { UpdateOffer } from '../updates';

/** The pages that keep this device's register working, by their routes in the settings stack. */
export const RECOVERY_DEVICE_ROUTES = [
  {
    name: 'Account',
    icon: 'user',
    label: 'Device session',
    description: 'Review identity, sign out and account-deletion information',
  },
] as const;

export function SettingsHubScreen() {
  const navigation = useAppNavigation<SettingsRoutes>();
  const themeMode = useNativeThemeMode();

  function chooseAppearance(mode: string): void {
    setNativeTheme(mode).catch(() =>
      toastMessage.errorToastWithClose('The appearance could not be saved. It lasts until the app is closed.'),
    );
  }

  return (
    <Screen title="Device settings" edges={ABOVE_TAB_BAR}>
      <Text tone="muted">
        Keep the on-device register ready. Business settings, reports, catalog editing and marketing are available in
        the main app after you save or complete this register’s work.
      </Text>
      <UpdateOffer />
      <ListSection>
        {RECOVERY_DEVICE_ROUTES.map(({ name, ...row }) => (
          <ListRow key={name} {...row} onPress={() => navigation.navigate(name)} />
        ))}
      </ListSection>
      <Card title="Appearance">
        <Segmented
          kind="radios"
          aria-label="Appearance"
          options={[
            { value: 'light', label: 'Light', icon: 'sun' },
            { value: 'new', label: 'Dark', icon: 'moon' },
          ]}
          value={themeMode === 'light' ? 'light' : 'new'}
          onChange={chooseAppearance}
        />
      </Card>
      <Card title="Design and delivery setup">
        <Text>
          Receipt layout, kitchen exclusions, kitchen colors, and delivery driver setup are now in the main app under
          Settings.
        </Text>
        <Text variant="caption" tone="muted">
          Save or complete this register’s work, then use Return to main app when connected. Your printer connections,
          current print settings, and recovery tools stay available on this device.
        </Text>
      </Card>
    </Screen>
  );
}
