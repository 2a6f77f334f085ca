import { makeStyles, Row, Stack, Text, toneTint } from '@brivel/ui';
import type { ReactNode } from 'react';
import { View } from 'react-native';

export function StepNumber({ number, marked = true }: { readonly number: number; readonly marked?: boolean }) {
  const styles = useStyles();
  return (
    <View style={[styles.disc, marked && styles.marked]}>
      <Text variant="label" tone={marked ? 'primary' : 'muted'} tabular>
        {number}
      </Text>
    </View>
  );
}

export function NumberedStep({ number, children }: { readonly number: number; readonly children: ReactNode }) {
  const styles = useStyles();
  return (
    <Row role="listitem" gap="md" align="flex-start">
      <StepNumber number={number} />
      <Stack gap="none" style={styles.words}>
        {children}
      </Stack>
    </Row>
  );
}

const useStyles = makeStyles((theme) => ({
  disc: {
    width: 28,
    height: 28,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    borderWidth: 1,
    borderColor: theme.border,
  },
  marked: { borderColor: theme.primary, backgroundColor: toneTint(theme, 'primary') },
  words: { flex: 1, paddingTop: 3 },
}));
