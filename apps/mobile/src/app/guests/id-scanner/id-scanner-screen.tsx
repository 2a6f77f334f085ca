import { digitsOf, joinFilled } from '@brivel/core/values';
import type { LicenseData } from '@brivel/records';
import {
  AmountRow,
  Button,
  Card,
  Grid,
  Icon,
  ListRow,
  ListSection,
  Notice,
  Row,
  Screen,
  Segmented,
  Text,
} from '@brivel/ui';
import { ABOVE_TAB_BAR, useRunningFlow } from '../../common';
import { useGuestNavigation } from '../frame/guest-navigation';
import { guestNameOf } from '../guest-book';
import { createIdScannerFlow } from './id-scanner-flow';
import { CameraInput, ManualInput, WedgeInput } from './scan-inputs';

const MODES = [
  { value: 'wedge', label: 'Scanner' },
  { value: 'camera', label: 'Camera' },
  { value: 'manual', label: 'Manual' },
] as const;
const INPUTS = { wedge: WedgeInput, camera: CameraInput, manual: ManualInput };

function licenseRows(license: LicenseData) {
  return Object.entries({
    'First Name': license.firstName,
    Middle: license.middleName,
    'Last Name': license.lastName,
    'Date of Birth': license.dateOfBirth,
    'License #': license.licenseNumber,
    Expires: license.expirationDate,
    Address: joinFilled([license.street, license.city, license.state, license.postalCode], ', '),
  });
}

/** Enough to check what the guest says, and no more. */
function maskedPhone(mobile: string | null | undefined): string {
  const digits = digitsOf(mobile);
  return digits.length < 4 ? '—' : `•••-•••-${digits.slice(-4)}`;
}

export function IdScannerScreen() {
  const go = useGuestNavigation();
  const [flow, { mode, license, message, lookingUp, choice }] = useRunningFlow(() => createIdScannerFlow(go));
  const Input = INPUTS[mode];
  return (
    <Screen
      title="ID Scanner"
      onBack={go.back}
      width={560}
      edges={ABOVE_TAB_BAR}
      footer={message && <Notice kind="error" message={message} />}
    >
      {license ? (
        <Card raised>
          <Row>
            <Icon name="success" tone="success" />
            <Text variant="subheading" tone="success">
              ID Parsed Successfully
            </Text>
          </Row>
          {licenseRows(license).map(([label, value]) =>
            value ? <AmountRow key={label} label={label} value={value} /> : null,
          )}
          <Button label="Find Existing" busy={lookingUp} onPress={flow.findExisting} />
          <Grid columns={2}>
            <Button variant="secondary" label="Create New" onPress={flow.createNew} />
            <Button variant="secondary" label="Scan Another" onPress={flow.scanAnother} />
          </Grid>
        </Card>
      ) : (
        <>
          <Segmented aria-label="How to scan" options={MODES} value={mode} onChange={flow.setMode} />
          <Input flow={flow} />
        </>
      )}
      {choice && (
        <ListSection title="Pick a customer">
          {choice.candidates.map((guest) => (
            <ListRow
              key={guest.id}
              label={guestNameOf(guest)}
              description={maskedPhone(guest.mobileNumber)}
              onPress={() => flow.pick(guest.id)}
            />
          ))}
        </ListSection>
      )}
    </Screen>
  );
}
