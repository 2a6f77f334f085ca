import { resolveBusinessCapabilities, useAuthStore } from '@brivel/core';
import { IconTile, Screen, Stack, Text } from '@brivel/ui';
import type { ComponentType } from 'react';
import { ABOVE_TAB_BAR } from '../common';

const NOT_FOR_CANNABIS =
  'Card reader settings are unavailable for cannabis. Cannabis checkout uses its permitted tender methods.';
const NO_SUPPORTED_STORE = 'Select a supported restaurant or retail store before configuring a card reader.';

/** The screen, for a business that may take cards. A route can be opened by name, so hiding its entry is not enough. */
export function createCardDeviceScreen<Props extends object>(Guarded: ComponentType<Props>): ComponentType<Props> {
  return function CardDeviceScreen(props: Props) {
    const businessType = useAuthStore((account) => account.businessType);
    const { stripePayments, cannabisCompliance } = resolveBusinessCapabilities(businessType, 'mobile');
    if (stripePayments) return <Guarded {...props} />;
    return (
      <Screen centered width="form" edges={ABOVE_TAB_BAR}>
        <Stack align="center">
          <IconTile name="card-reader" tone="muted" size={64} />
          <Text role="alert" variant="subheading" align="center">
            {cannabisCompliance ? NOT_FOR_CANNABIS : NO_SUPPORTED_STORE}
          </Text>
        </Stack>
      </Screen>
    );
  };
}
