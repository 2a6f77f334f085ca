import {
  getHardwareSetupPlan,
  hardwarePlatformLabel,
  type HardwareConnection,
  type HardwareDevice,
  type HardwarePlatform,
} from '@brivel/peripherals';
import { Button, Grid, Notice, Row, Sheet, Stack, Text } from '@brivel/ui';
import { useState, type ReactNode } from 'react';
import { View } from 'react-native';
import { StepNumber } from './numbered-step';
import { ConnectionStep, SetupStep, StepHeading } from './wizard-steps';

export interface HardwareSetupWizardProps {
  readonly visible: boolean;
  readonly device: HardwareDevice;
  readonly platform: HardwarePlatform;
  /** Whether the test step may be finished. */
  readonly canComplete?: boolean;
  /** What to do while it may not. */
  readonly completionHint?: string;
  readonly initialConnection?: HardwareConnection;
  readonly onClose: () => void;
  readonly onComplete?: (connection: HardwareConnection) => void;
  readonly onConnectionChange?: (connection: HardwareConnection) => void;
  readonly renderConfigure?: (connection: HardwareConnection) => ReactNode;
  readonly renderTest?: (connection: HardwareConnection) => ReactNode;
}

const STEP_NAMES = ['Connection', 'Setup', 'Test'];

/** Keep it mounted: it opens again on the connection that was chosen last. */
export function HardwareSetupWizard(props: HardwareSetupWizardProps) {
  const { visible, device, platform, canComplete = true, initialConnection = 'network' } = props;
  const [connection, setConnection] = useState(initialConnection);
  const [step, setStep] = useState(0);
  const plan = getHardwareSetupPlan(device, connection, platform);

  function choose(chosen: HardwareConnection): void {
    setConnection(chosen);
    props.onConnectionChange?.(chosen);
  }

  function close(): void {
    setStep(0);
    props.onClose();
  }

  function finish(): void {
    props.onComplete?.(connection);
    close();
  }

  function forward() {
    if (step === 2)
      return { label: canComplete ? 'Finish' : 'Scan to finish', disabled: !canComplete, onPress: finish };
    if (step === 1 && plan.support === 'unavailable') return { label: 'Finish', onPress: close };
    return { label: 'Continue', onPress: () => setStep(step + 1) };
  }

  return (
    <Sheet
      visible={visible}
      tall
      keepOnTapOutside
      width="page"
      eyebrow={<Text variant="eyebrow" tone="primary">{`${hardwarePlatformLabel(platform)} setup`}</Text>}
      title={`Guided ${device} setup`}
      closeLabel="Close setup wizard"
      onClose={close}
      footer={
        <Grid columns={2}>
          {step > 0 ? <Button large variant="secondary" label="Back" onPress={() => setStep(step - 1)} /> : <View />}
          <Button large {...forward()} />
        </Grid>
      }
    >
      <Progress step={step} />
      {step === 0 && <ConnectionStep device={device} connection={connection} onChoose={choose} />}
      {step === 1 && <SetupStep plan={plan}>{props.renderConfigure?.(connection)}</SetupStep>}
      {step === 2 && (
        <Stack>
          <StepHeading title={`Test the ${device}`} line={plan.testInstruction} />
          {props.renderTest?.(connection)}
          {!canComplete && <Notice message={props.completionHint} />}
        </Stack>
      )}
    </Sheet>
  );
}

function Progress({ step }: { readonly step: number }) {
  return (
    <Row accessible role="group" aria-label={`Step ${step + 1} of 3`} gap="lg" wrap>
      {STEP_NAMES.map((name, index) => (
        <Row key={name}>
          <StepNumber number={index + 1} marked={index <= step} />
          <Text variant={index === step ? 'strong' : 'body'} tone={index === step ? 'default' : 'muted'}>
            {name}
          </Text>
        </Row>
      ))}
    </Row>
  );
}
