import type { WorkspaceSessionView } from '@brivel/register';
import { Button, PillButton, Row, Stack, Text } from '@brivel/ui';
import { InsetBox } from '../inset-box';
import { PillChoices, type PillChoicesProps } from '../order-setup/pill-choices';

export interface SignedInHandlers {
  readonly onCashierSelect: (cashierId: number) => unknown;
  readonly onStationSelect: (stationId: number) => unknown;
  readonly onDrawerSelect: (drawerId: number) => unknown;
  readonly onEnableBiometricSignIn: () => unknown;
  readonly onRegisterPersonalDevice: () => unknown;
  readonly onSelectPersonalDeviceReader: (deviceCode: string | null) => void;
}

interface SignedInProps extends SignedInHandlers {
  readonly session: WorkspaceSessionView;
}

export function SignedInSection(props: SignedInProps) {
  const { session } = props;
  return (
    <>
      <InsetBox gap="none">
        <Text>{`Profile: ${session.profileName || 'Not loaded'}`}</Text>
        <Text>{`Role: ${session.profileRole || 'Unknown'}`}</Text>
        <Text>{`Store: ${session.storeId ?? 'Unavailable'}`}</Text>
      </InsetBox>
      <Picker
        title="Acting Cashier"
        none="No cashiers loaded yet."
        choices={session.cashiers}
        selectedId={session.selectedCashierId}
        onSelect={props.onCashierSelect}
      />
      <Picker
        title="Station"
        none="No stations loaded yet."
        choices={session.stations}
        selectedId={session.selectedStationId}
        onSelect={props.onStationSelect}
      />
      <Picker
        title="Drawer"
        none="No drawers loaded yet."
        choices={session.drawers}
        selectedId={session.selectedDrawerId}
        onSelect={props.onDrawerSelect}
      />
      {session.isMobileDevice && session.biometricAvailable && session.selectedCashierId !== null && (
        <Button
          variant="secondary"
          label="👆  Enable fingerprint sign-in for this cashier"
          onPress={props.onEnableBiometricSignIn}
        />
      )}
      {session.isMobileDevice && session.personalDeviceEligible && <PersonalDevice {...props} />}
      {session.isPersonalDevice && <Text tone="success">✓ Registered as a mobile handheld for this station.</Text>}
    </>
  );
}

function Picker({ title, none, ...pills }: PillChoicesProps & { readonly title: string; readonly none: string }) {
  return (
    <Stack role="group" aria-label={title} gap="sm">
      <Text variant="label">{title}</Text>
      {pills.choices.length > 0 ? <PillChoices {...pills} /> : <Text tone="muted">{none}</Text>}
    </Stack>
  );
}

function PersonalDevice({ session, onSelectPersonalDeviceReader, onRegisterPersonalDevice }: SignedInProps) {
  const readers = session.personalDeviceReaders;
  return (
    <InsetBox>
      <Text variant="strong">Personal device</Text>
      <Text variant="caption" tone="muted">
        Use this phone as your mobile handheld for taking orders. You’ll stay signed in and re-open with a quick PIN or
        biometric instead of a full login. Kitchen tickets route to your station’s printer.
      </Text>
      {readers.length > 0 && (
        <>
          <Text variant="label">
            {readers.length === 1 ? 'Card reader (auto-selected)' : 'Select this store’s card reader'}
          </Text>
          <Row wrap>
            {[...readers, { deviceCode: null, label: 'Tap to Pay / none' }].map(({ deviceCode, label }) => (
              <PillButton
                key={deviceCode ?? ''}
                label={label}
                active={deviceCode === session.selectedReaderDeviceCode}
                onPress={() => onSelectPersonalDeviceReader(deviceCode)}
              />
            ))}
          </Row>
        </>
      )}
      <Button label="Use this phone as my handheld" onPress={onRegisterPersonalDevice} />
    </InsetBox>
  );
}
