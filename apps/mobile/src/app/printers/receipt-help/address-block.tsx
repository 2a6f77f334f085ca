/*
 * Shows the address saved for a network printer and lets the user correct it, with printing steps
 * for one Star model. It holds no state: typing, folding and saving go to the flow, and the fields
 * are drawn from the state that comes back. The rules for when the field is locked and when the
 * address can be saved come from the flow’s module too.
 */
import { starMcPrint3IpSteps } from '@brivel/printing';
import { Button, Card, Stack, Text, TextField } from '@brivel/ui';
import { Disclosure } from './disclosure';
import type { HelpView } from './help-view';
import { canSaveAddress, isLocked } from './printer-help-flow';

/** The saved network printer's address, and the way to correct it. Nothing for any other printer. */
export function AddressBlock({ flow, state }: HelpView) {
  const { printer } = state;
  // Returning here also settles that the printer exists for all the lines below, which read its
  // host and model.
  if (!printer) return null;
  // One path for the keyboard’s submit and the button. The promise is not awaited, because
  // progress shows through the saving flag in the state.
  const save = () => void flow.saveAddress();
  return (
    <Card>
      <Stack gap="md">
        <Text variant="strong" selectable>{`Printer address: ${printer.host}`}</Text>
        {printer.model === 'mC-Print3' && (
          <Disclosure
            label="Print the IP address on a Star mC-Print3"
            expanded={state.expanded.addressSteps}
            onToggle={() => flow.toggle('addressSteps')}
          >
            <Text tone="muted">
              Thanks for checking the connection. This printout will help us check the address. These steps are for the
              Star mC-Print3.
            </Text>
            {starMcPrint3IpSteps.map((step, index) => (
              <Text key={step}>{`${index + 1}. ${step}`}</Text>
            ))}
          </Disclosure>
        )}
        <Text tone="muted">
          If the printout shows a different IP, enter it below. This updates Brivel’s saved connection on this device;
          it does not change the printer’s network settings.
        </Text>
        <TextField
          label="Printer IP address"
          value={state.typedAddress}
          onChangeText={flow.typeAddress}
          onSubmit={save}
          inputMode="decimal"
          autoCapitalize="none"
          autoCorrect={false}
          editable={!isLocked(state)}
        />
        <Button
          variant="secondary"
          label="Save printer address"
          aria-label="Save printer address"
          busy={state.isSaving}
          busyLabel="Saving…"
          disabled={!canSaveAddress(state)}
          onPress={save}
        />
      </Stack>
    </Card>
  );
}
