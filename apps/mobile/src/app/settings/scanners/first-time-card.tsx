import { Button, Card, makeStyles, Row, Stack, Text } from '@brivel/ui';
import { View } from 'react-native';
import { NumberedStep } from '../hardware-setup/numbered-step';
import { FIRST_TIME_STEPS } from './scanner-texts';

const BAR_WIDTHS = [3, 2, 5, 2, 3, 6, 2, 4, 2, 5, 3];

export function FirstTimeCard({ onBegin }: { readonly onBegin: () => void }) {
  const styles = useStyles();
  return (
    <Card>
      <Row gap="lg" wrap>
        <View aria-hidden style={styles.window}>
          {BAR_WIDTHS.map((width, index) => (
            <View key={index} style={[styles.bar, { width }]} />
          ))}
          <View style={styles.beam} />
        </View>
        <Stack gap="xs" style={styles.words}>
          <Text variant="eyebrow" tone="primary">
            ANDROID · FIRST-TIME SETUP
          </Text>
          <Text variant="heading">Set up your barcode scanner</Text>
          <Text tone="muted">
            We’ll show only the steps for this device and verify a real barcode before you use the register.
          </Text>
        </Stack>
      </Row>
      <Stack role="list" gap="sm">
        {FIRST_TIME_STEPS.map(({ title, line }, index) => (
          <NumberedStep key={title} number={index + 1}>
            <Text variant="strong">{title}</Text>
            <Text tone="muted">{line}</Text>
          </NumberedStep>
        ))}
      </Stack>
      <Button large label="Begin guided setup  →" onPress={onBegin} />
      <Text variant="caption" tone="muted" align="center">
        Usually takes about 3 minutes. You can rerun setup later.
      </Text>
    </Card>
  );
}

const useStyles = makeStyles((theme) => ({
  window: {
    width: 112,
    height: 84,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 3,
    borderRadius: 16,
    borderWidth: 2,
    borderColor: theme.primary,
    backgroundColor: theme.surfaceAlt,
  },
  bar: { height: 44, backgroundColor: theme.ink },
  beam: { position: 'absolute', left: 8, right: 8, top: 39, height: 2, backgroundColor: theme.danger },
  words: { flexGrow: 1, flexBasis: 240 },
}));
