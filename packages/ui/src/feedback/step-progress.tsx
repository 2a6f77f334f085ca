/*
 * Shows a step's name and position above a bar of equal segments. The current step counts as
 * reached: step 2 of 4 fills the segments with index 0 and 1.
 */
import { View } from 'react-native';
import { Row, Stack } from '../layout/stack';
import { makeStyles } from '../look/theme';
import { Text } from '../text/text';

export interface StepProgressProps {
  /** Counted from 1. */
  readonly step: number;
  /**
   * Also the number of segments drawn, so 0 leaves the bar empty.
   */
  readonly count: number;
  /** The step's name. */
  readonly label: string;
}

export function StepProgress({ step, count, label }: StepProgressProps) {
  const styles = useStyles();
  // Shown as the caption and spoken as the bar's value. The caption is hidden from screen readers
  // so that the position isn't read twice.
  const position = `Step ${step} of ${count}`;
  return (
    <Stack gap="sm">
      <Row justify="space-between">
        <Text variant="label">{label}</Text>
        <Text variant="caption" tone="muted" tabular aria-hidden>
          {position}
        </Text>
      </Row>
      <Row
        gap="xs"
        accessible
        role="progressbar"
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={count}
        aria-valuenow={step}
        aria-valuetext={position}
      >
        {Array.from({ length: count }, (_, index) => (
          <View key={index} style={[styles.segment, index < step && styles.reached]} />
        ))}
      </Row>
    </Stack>
  );
}

const useStyles = makeStyles((theme) => ({
  segment: { flex: 1, height: 6, borderRadius: 3, backgroundColor: theme.border },
  reached: { backgroundColor: theme.primary },
}));
