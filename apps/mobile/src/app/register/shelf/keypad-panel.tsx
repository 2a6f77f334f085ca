import { Button, Keypad, Money, Panel, Row, sizes, space, Stack, useLayout } from '@brivel/ui';
import { useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';

const MOST_CENTS = 99_999_999;

/** In a lower window, the button below the keys would be out of sight. */
const MIN_HEIGHT_FOR_COLUMN = 700;

function withKey(cents: number, key: string): number {
  if (key === 'C') return 0;
  const typed = cents * 10 + Number(key);
  return typed > MOST_CENTS ? cents : typed;
}

/** Rings up an open price. Digits fill it from the cents upward. */
export function KeypadPanel({ onAddCustomProduct }: { readonly onAddCustomProduct: (amount: number) => void }) {
  const { isSplit, height } = useLayout();
  const isLow = isSplit && height < MIN_HEIGHT_FOR_COLUMN;
  const [cents, setCents] = useState(0);

  function add() {
    onAddCustomProduct(cents / 100);
    setCents(0);
  }

  const amount = (
    <Money plain amount={cents / 100} variant="display" tone={cents ? 'default' : 'muted'} role="status" />
  );
  const keys = (
    <Keypad
      extraKey="C"
      compact={isLow || !isSplit}
      onKey={(key) => setCents((held) => withKey(held, key))}
      onBackspace={() => setCents((held) => Math.floor(held / 10))}
      style={isLow && styles.half}
    />
  );
  const addButton = <Button label="+ Add to Cart" large={isSplit} disabled={cents === 0} onPress={add} />;

  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={[styles.page, isSplit && (isLow ? styles.low : styles.roomy)]}
    >
      <Panel
        title="Keypad"
        dense={!isSplit}
        headless={isLow}
        actions={!isLow && amount}
        style={[styles.panel, isLow && styles.widePanel]}
      >
        {isLow ? (
          <Row gap="lg" align="stretch">
            {keys}
            <Stack gap="md" style={styles.half}>
              {amount}
              {addButton}
            </Stack>
          </Row>
        ) : (
          <>
            {keys}
            {addButton}
          </>
        )}
      </Panel>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { paddingHorizontal: space.lg, paddingBottom: space.sm },
  low: { paddingTop: space.xs },
  roomy: { paddingTop: space.lg },
  half: { flex: 1 },
  panel: { width: '100%', maxWidth: sizes.form, alignSelf: 'center' },
  widePanel: { maxWidth: sizes.page, paddingTop: space.md },
});
