import { readCustomerDisplaySession, type CustomerDisplayLine } from '@brivel/api';
import { clamp } from '@brivel/core/values';
import { customerDisplayStatus, formatMoney, isCustomerDisplayFinal } from '@brivel/marketing';
import { roundPlainCurrency, sumOf } from '@brivel/sale-rules';
import { makeStyles, Row, sizes, space, Stack, Text } from '@brivel/ui';
import { useEffect, useRef, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { SafeAreaProvider, SafeAreaView } from 'react-native-safe-area-context';

/** The name by which the second screen asks for its view. */
export const CUSTOMER_DISPLAY_ROOT = 'BrivelCustomerDisplay';

/** Type is drawn for a screen of this size, and grows with a larger one. */
const SMALL_SCREEN = { width: 520, height: 520 };

const typeOf = (size: number, scale: number) => ({ fontSize: size * scale, lineHeight: size * scale * 1.3 });

/** What the customer sees. `session` has been through the native side, so it is read like any reply. */
export function CustomerDisplayPresentationRoot(props: { readonly session?: unknown }) {
  const styles = useStyles();
  // The window's dimensions are those of the cashier's screen.
  const [{ width, height }, setSize] = useState(SMALL_SCREEN);
  const scale = clamp(Math.min(width / SMALL_SCREEN.width, height / SMALL_SCREEN.height), 1, 2);

  const session = readCustomerDisplaySession(props.session);
  const snapshot = session?.snapshot;
  const lines = snapshot?.lines ?? [];
  const total = snapshot?.totals.total ?? 0;
  // The session names no order discount, so tax, tip and what was taken off can only be shown as one.
  const besidesItems = roundPlainCurrency(total - sumOf(lines, ({ lineTotal }) => lineTotal));
  const currency = snapshot?.totals.currency || 'USD';

  // Few of these screens can be touched, so the total stays in sight and the newest item comes there by itself.
  const items = useRef<ScrollView>(null);
  const showNewest = () => items.current?.scrollToEnd();
  // Android lays a new item out after this. A browser tells no size of a second window until it draws the first again.
  useEffect(() => showNewest(), [lines.length]);

  const isFinal = isCustomerDisplayFinal(snapshot, session?.status);
  const padding = space.lg * scale;

  return (
    <SafeAreaProvider style={styles.screen}>
      <SafeAreaView style={styles.screen} onLayout={({ nativeEvent }) => setSize(nativeEvent.layout)}>
        <View style={[styles.column, { padding, gap: padding, maxWidth: sizes.page * scale }]}>
          <View>
            <Text variant="title" style={typeOf(26, scale)}>
              {isFinal ? 'Thank you' : snapshot?.orderTypeLabel || 'Current Order'}
            </Text>
            <Text role="status" tone={isFinal ? 'success' : 'muted'} style={typeOf(16, scale)}>
              {customerDisplayStatus(snapshot, session?.status)}
            </Text>
          </View>
          <Row wrap justify="space-between" style={[styles.panel, styles.total, { padding }]}>
            <Text bold style={[styles.shrinking, typeOf(18, scale)]}>
              {snapshot?.merchant.name || 'Brivel'}
            </Text>
            <Text variant="display" role="none" tone="primary" tabular style={typeOf(44, scale)}>
              {formatMoney(total, currency)}
            </Text>
          </Row>
          <ScrollView
            ref={items}
            style={[styles.panel, styles.items]}
            contentContainerStyle={[styles.list, { padding }]}
            onContentSizeChange={showNewest}
          >
            <Text variant="heading" tone="muted" style={typeOf(14, scale)}>
              Items
            </Text>
            {lines.length === 0 && (
              <Text tone="muted" style={typeOf(16, scale)}>
                Waiting for POS order updates.
              </Text>
            )}
            {lines.map((line, index) => (
              <Line key={line.lineKey || index} line={line} currency={currency} scale={scale} />
            ))}
            {lines.length > 0 && besidesItems !== 0 && (
              <Row gap="lg" justify="space-between" style={styles.line}>
                <Text tone="muted" style={typeOf(16, scale)}>
                  Tax, tip and discounts
                </Text>
                <Text tone="muted" tabular style={typeOf(16, scale)}>
                  {formatMoney(besidesItems, currency)}
                </Text>
              </Row>
            )}
          </ScrollView>
        </View>
      </SafeAreaView>
    </SafeAreaProvider>
  );
}

interface LineProps {
  readonly line: CustomerDisplayLine;
  readonly currency: string;
  readonly scale: number;
}

function Line({ line, currency, scale }: LineProps) {
  const styles = useStyles();
  return (
    <Row align="flex-start" gap="lg" style={styles.line}>
      <Stack gap="none" grow>
        <Text bold style={typeOf(17, scale)}>{`${line.quantity}x ${line.name}`}</Text>
        {line.modifiers.length > 0 && (
          <Text tone="muted" style={typeOf(14, scale)}>
            {line.modifiers.map(({ name }) => name).join(', ')}
          </Text>
        )}
      </Stack>
      <Text bold tabular style={typeOf(17, scale)}>
        {formatMoney(line.lineTotal, currency)}
      </Text>
    </Row>
  );
}

const useStyles = makeStyles((theme) => ({
  screen: { flex: 1, backgroundColor: theme.bg },
  column: { flex: 1, width: '100%', alignSelf: 'center' },
  panel: { borderRadius: theme.radiusLg, borderWidth: 1, borderColor: theme.border, backgroundColor: theme.surface },
  total: { borderColor: theme.primary },
  items: { flexGrow: 0 },
  list: { gap: space.md },
  shrinking: { flexShrink: 1 },
  line: { paddingTop: space.md, borderTopWidth: 1, borderTopColor: theme.borderLight },
}));
