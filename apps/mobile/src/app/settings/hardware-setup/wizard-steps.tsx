import type { HardwareConnection, HardwareDevice, HardwareSetupPlan } from '@brivel/peripherals';
import { ChoiceGroup, Notice, Stack, Text } from '@brivel/ui';
import type { ReactNode } from 'react';
import { NumberedStep } from './numbered-step';

const CABLE_PATHS = {
  scale: { network: 'Scale connects to the store network', usb: 'Scale plugs into this tablet or phone' },
  scanner: { network: 'Scanner plugs into a Star printer', usb: 'Scanner plugs into this tablet or phone' },
};

export function StepHeading({ title, line }: { readonly title: string; readonly line: string }) {
  return (
    <Stack gap="xs">
      <Text role="heading" variant="subheading">
        {title}
      </Text>
      <Text tone="muted">{line}</Text>
    </Stack>
  );
}

interface ConnectionStepProps {
  readonly device: HardwareDevice;
  readonly connection: HardwareConnection;
  readonly onChoose: (connection: HardwareConnection) => void;
}

export function ConnectionStep({ device, connection, onChoose }: ConnectionStepProps) {
  return (
    <Stack>
      <StepHeading title={`How is the ${device} connected?`} line="Choose the cable path you are using." />
      <ChoiceGroup<HardwareConnection>
        aria-label="Connection"
        options={[
          { value: 'network', icon: 'network', label: 'Network', description: CABLE_PATHS[device].network },
          { value: 'usb', icon: 'usb', label: 'USB', description: CABLE_PATHS[device].usb },
        ]}
        value={connection}
        onChange={onChoose}
      />
    </Stack>
  );
}

export function SetupStep({ plan, children }: { readonly plan: HardwareSetupPlan; readonly children: ReactNode }) {
  return (
    <Stack>
      <StepHeading title={plan.title} line={plan.summary} />
      {plan.support === 'unavailable' ? (
        <Notice kind="warning" title="This connection is not supported here." message={plan.unavailableReason} />
      ) : (
        <>
          <Stack role="list" gap="sm">
            {plan.steps.map((text, index) => (
              <NumberedStep key={text} number={index + 1}>
                <Text>{text}</Text>
              </NumberedStep>
            ))}
          </Stack>
          {children}
        </>
      )}
    </Stack>
  );
}
