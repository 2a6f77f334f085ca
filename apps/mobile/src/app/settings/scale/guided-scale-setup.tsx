import { scaleModelName } from '@brivel/peripherals';
import { Button, Card, Grid, IconTile, Notice, Row, Stack, Text, useLayout } from '@brivel/ui';
import { useState } from 'react';
import { HardwareSetupWizard } from '../hardware-setup/hardware-setup-wizard';
import { AddressField, NameField, ScaleNotice, StableOnlySwitch, type ScaleFieldProps } from './scale-fields';
import { canReachForScale, type ScaleSettingsState } from './scale-settings-flow';

const WORDS = { flexGrow: 1, flexBasis: 200 };

/** The offer of help, and the sheet that it opens. The sheet edits the same scale as the page's form. */
export function GuidedScaleSetup({ state, ...fields }: ScaleFieldProps & { readonly state: ScaleSettingsState }) {
  const { flow, config } = fields;
  const [isOpen, setOpen] = useState(false);
  const { isTablet } = useLayout();
  const disabled = !canReachForScale(state);

  const setupPanel = (
    <Stack gap="sm">
      <Grid columns={isTablet ? 2 : 1}>
        <NameField {...fields} />
        <AddressField {...fields} />
      </Grid>
      <Text tone="muted">{`Model: ${scaleModelName(config.model)}\nPort: ${config.port}`}</Text>
      <StableOnlySwitch {...fields} />
      <Button
        icon="save"
        label={state.busy ? 'Saving…' : 'Save scale'}
        disabled={disabled}
        onPress={() => void flow.save()}
      />
      {state.result?.kind === 'error' && <Notice {...state.result} />}
    </Stack>
  );
  const testPanel = (
    <Stack aria-live="polite">
      <Button
        variant="secondary"
        icon="scale"
        label={state.busy ? 'Testing…' : 'Test scale'}
        disabled={disabled}
        onPress={() => void flow.test()}
      />
      <ScaleNotice state={state} untested="No test run yet." />
    </Stack>
  );

  return (
    <>
      <Card>
        <Row gap="md" wrap>
          <IconTile name="scale" />
          <Stack gap="none" style={WORDS}>
            <Text variant="strong">Need help connecting it?</Text>
            <Text tone="muted">Follow a simple setup and test the scale.</Text>
          </Stack>
          <Button variant="secondary" label="Guided setup" onPress={() => setOpen(true)} />
        </Row>
      </Card>
      <HardwareSetupWizard
        visible={isOpen}
        device="scale"
        platform="android"
        onClose={() => setOpen(false)}
        renderConfigure={(connection) => connection === 'network' && setupPanel}
        renderTest={(connection) => connection === 'network' && testPanel}
      />
    </>
  );
}
