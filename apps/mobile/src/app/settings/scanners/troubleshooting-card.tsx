import { scannerSupportSymptoms, scannerTroubleshootingSteps } from '@brivel/peripherals';
import { Button, Card, Divider, Grid, OptionButton, Row, Stack, Text, useLayout } from '@brivel/ui';
import { useState } from 'react';

export function TroubleshootingCard({ onOpenGuide }: { readonly onOpenGuide: () => void }) {
  const { isTablet } = useLayout();
  const [{ symptom, index }, setPlace] = useState({ symptom: '', index: 0 });
  const steps = scannerTroubleshootingSteps('android', symptom);
  const move = (by: number) => setPlace({ symptom, index: index + by });
  return (
    <Card title="Scanner technical support">
      <Text tone="muted">Choose what is happening for guided troubleshooting.</Text>
      <Grid columns={isTablet ? 2 : 1} gap="sm">
        {scannerSupportSymptoms.map(({ id, label }) => (
          <OptionButton
            key={id}
            label={label}
            selected={id === symptom}
            onPress={() => setPlace({ symptom: id, index: 0 })}
          />
        ))}
      </Grid>
      {steps && (
        <Stack aria-live="polite" gap="md">
          <Divider />
          <Text variant="label" tone="primary">{`Step ${index + 1} of ${steps.length}`}</Text>
          <Text>{steps[index]}</Text>
          <Row wrap>
            {index > 0 && <Button variant="secondary" label="Back" onPress={() => move(-1)} />}
            {index < steps.length - 1 && <Button variant="secondary" label="Next check" onPress={() => move(1)} />}
            <Button variant="quiet" label="Open connection and scan test" onPress={onOpenGuide} />
          </Row>
        </Stack>
      )}
    </Card>
  );
}
