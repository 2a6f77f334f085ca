/*
 * Shows one customer flag as a notice over the whole screen, to be acknowledged before work goes
 * on. The modal holds no state: a flag given means open, null means closed, and the button merely
 * calls `onAcknowledge`. It is up to the owner to clear the flag then.
 */
import type { CustomerFlag } from '@brivel/api';
import { lightNativeTheme as theme } from '@brivel/core';
import { formatCustomerFlagTitle } from '@brivel/sale-rules';
import { Button, Overlay, sizes, space, Text, ThemeScope, useGlide } from '@brivel/ui';
import { Animated, ScrollView, StyleSheet, View } from 'react-native';

export interface CustomerFlagAlertModalProps {
  readonly flag: CustomerFlag | null;
  readonly onAcknowledge: () => void;
}

/**
 * Border colours by severity. Any severity not listed here gets the theme's primary colour.
 */
const FRAMES = new Map([
  ['CRITICAL', theme.danger],
  ['WARNING', '#b7791f'],
]);

/** Only its button closes it: neither a tap outside nor the back button does. */
export function CustomerFlagAlertModal({ flag, onAcknowledge }: CustomerFlagAlertModalProps) {
  if (!flag) return null;
  return (
    <ThemeScope theme={theme}>
      <Overlay aria-label="Customer notice">
        <FlagCard flag={flag} onAcknowledge={onAcknowledge} />
      </Overlay>
    </ThemeScope>
  );
}

/**
 * The intersection narrows `flag` to non-null, as the modal has checked it. A note of nothing but
 * spaces gives way to a general sentence.
 */
function FlagCard({ flag, onAcknowledge }: CustomerFlagAlertModalProps & { readonly flag: CustomerFlag }) {
  const opacity = useGlide(1, 0);
  return (
    <Animated.View style={[styles.backdrop, { opacity }]}>
      <View style={[styles.card, { borderColor: FRAMES.get(flag.severity) ?? theme.primary }]}>
        <ScrollView contentContainerStyle={styles.words}>
          <Text variant="eyebrow" tone="muted" style={styles.capitals}>
            Customer notice
          </Text>
          <Text variant="title">{formatCustomerFlagTitle(flag.flagCode)}</Text>
          <Text>{flag.note.trim() || 'Review this operational customer flag before continuing.'}</Text>
        </ScrollView>
        <Button large label="Acknowledge" onPress={onAcknowledge} />
      </View>
    </Animated.View>
  );
}

/**
 * The card is held to the height of the screen and the words scroll within it, so a long note does
 * not push the button out of reach.
 */
const styles = StyleSheet.create({
  backdrop: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: space.xl,
    backgroundColor: 'rgba(0, 0, 0, 0.55)',
  },
  card: {
    width: '100%',
    maxWidth: sizes.form,
    maxHeight: '100%',
    gap: space.xl,
    padding: space.xl,
    borderWidth: 2,
    borderRadius: theme.radiusLg,
    backgroundColor: theme.surface,
  },
  words: { gap: space.sm },
  capitals: { textTransform: 'uppercase' },
});
