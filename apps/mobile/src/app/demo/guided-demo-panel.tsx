/*
 * Walks a person through the list of guided steps for one type of business, one sentence at a
 * time. The position and the visibility live in this component alone, so a fresh mount begins at
 * the first step with the panel open.
 */
import type { DemoBusinessType } from '@brivel/core';
import { DEMO_BANNER_TEXTS, GUIDED_STEPS } from '@brivel/demo';
import { Button, Row, Stack, Text } from '@brivel/ui';
import { useState } from 'react';
import { StyleSheet, type StyleProp, type ViewStyle } from 'react-native';

export interface GuidedDemoPanelProps {
  readonly businessType: DemoBusinessType;
  readonly style?: StyleProp<ViewStyle>;
}

export function GuidedDemoPanel({ businessType, style }: GuidedDemoPanelProps) {
  // Zero-based, while the counter shows `step + 1`. It isn't reset when `businessType` changes;
  // the banner's key covers that by mounting a new panel, otherwise an old step could point past
  // the end of a shorter list.
  const [step, setStep] = useState(0);
  // Nothing in here sets this back to true, so a closed panel stays closed until it is mounted
  // again.
  const [isVisible, setVisible] = useState(true);
  if (!isVisible) return null;

  const { guide, previousStep, nextStep, closeGuide } = DEMO_BANNER_TEXTS;
  // The buttons keep the step within the list. With 4 steps it runs from 0 to 3: "previous" is
  // disabled at 0, "next" at 3, where the counter reads "4 / 4".
  const count = GUIDED_STEPS[businessType].length;
  return (
    <Row wrap role="region" aria-label={guide.label} style={style}>
      <Stack gap="none" style={styles.words}>
        <Row>
          <Text variant="strong">{guide.text}</Text>
          <Text variant="caption" tone="muted" tabular>{`${step + 1} / ${count}`}</Text>
        </Row>
        <Text aria-live="polite">{GUIDED_STEPS[businessType][step]}</Text>
      </Stack>
      <Row>
        <Button
          variant="secondary"
          label={previousStep.text}
          aria-label={previousStep.label}
          disabled={step === 0}
          onPress={() => setStep(step - 1)}
        />
        <Button
          variant="secondary"
          label={nextStep.text}
          aria-label={nextStep.label}
          disabled={step === count - 1}
          onPress={() => setStep(step + 1)}
        />
        <Button
          variant="quiet"
          label={closeGuide.text}
          aria-label={closeGuide.label}
          onPress={() => setVisible(false)}
        />
      </Row>
    </Row>
  );
}

const styles = StyleSheet.create({ words: { flexGrow: 1, flexShrink: 1, flexBasis: 320 } });
