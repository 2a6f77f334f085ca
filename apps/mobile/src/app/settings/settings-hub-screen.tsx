import {
  canManagePaymentMethods,
  resolveBusinessCapabilities,
  setNativeTheme,
  useActiveCashierSession,
  useAuthStore,
  useNativeThemeMode,
} from '@brivel/core';
import { Card, ListRow, ListSection, Screen, Segmented, Text, toastMessage } from '@brivel/ui';
import { ABOVE_TAB_BAR, useAppNavigation, type SettingsRoutes } from '../common';
import { UpdateOffer } from '../updates';

/** The pages that keep this device's register working, by their routes in the settings stack. */
export const RECOVERY_DEVICE_ROUTES = [
  {
    name: 'StripeConnect',
    icon: 'card-reader',
    label: 'Stripe reader',
    description: 'Connect and check this device’s native reader',
  },
  {
    name: 'SetupTerminal',
    icon: 'contactless',
    label: 'Square Terminal',
    description: 'Pair and check this station’s Square Terminal',
  },
  { name: 'Printers', icon: 'printer', label: 'Printers', description: 'Local printers, drawers and receipt output' },
  {
    name: 'PrintTemplates',
    icon: 'receipt',
    label: 'Print templates',
    description: 'Configure native receipt and label templates',
  },
  {
    name: 'LabelDesigner',
    icon: 'tag',
    label: 'Label designer',
    description: 'Configure native labels and preview printer output',
  },
  {
    name: 'PrinterDiagnostics',
    icon: 'pulse',
    label: 'Printer diagnostics',
    description: 'Check native print transport',
  },
  { name: 'Scanners', icon: 'scanner', label: 'Scanners', description: 'Barcode, camera and hardware input' },
  { name: 'ScaleSettings', icon: 'scale', label: 'Scales', description: 'Connect and check a local scale' },
  { name: 'CustomerDisplay', icon: 'display', label: 'Customer Display', description: 'Pair checkout displays' },
  {
    name: 'DeviceNetwork',
    icon: 'wifi',
    label: 'Device connection',
    description: 'Review local network and device status',
  },
  {
    name: 'Account',
    icon: 'user',
    label: 'Device session',
    description: 'Review identity, sign out and account-deletion information',
  },
  { name: 'HelpCenter', icon: 'help', label: 'Help', description: 'Register guidance and recovery help' },
] as const;

const CARD_READER_ROUTES = new Set(['StripeConnect', 'SetupTerminal']);

/** Card readers are listed for a business that may take cards, and to those who may set payments up. */
function useListedRoutes() {
  const { businessType, profileRole } = useAuthStore((account) => account);
  const actingCashierRole = useActiveCashierSession().cashierRole;
  const listsReaders =
    resolveBusinessCapabilities(businessType, 'mobile').stripePayments &&
    canManagePaymentMethods({ profileRole, actingCashierRole });
  return RECOVERY_DEVICE_ROUTES.filter(({ name }) => listsReaders || !CARD_READER_ROUTES.has(name));
}

export function SettingsHubScreen() {
  const routes = useListedRoutes();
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
        {routes.map(({ name, ...row }) => (
          <ListRow key={name} {...row} onPress={() => navigation.navigate(name)} />
        ))}
      </ListSection>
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
      <Card title="Appearance">
        <Segmented
          kind="radios"
          aria-label="Appearance"
          options={[
            { value: 'light', label: 'Light', icon: 'sun' },
            { value: 'new', label: 'Dark', icon: 'moon' },
          ]}
          // A device that only follows the system's dark scheme has chosen neither, and can still choose to stay dark.
          value={themeMode}
          onChange={chooseAppearance}
        />
      </Card>
    </Screen>
  );
}
