import { Button, Keypad, Money, Panel, sizes, space, useLayout } from '@brivel/ui';
import { useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';

const MOST_CENTS = 99_999_999;

function withKey(cents: number, key: string): number {
  if (key === 'C') return 0;
  const typed = cents * 10 + Number(key);
  return typed > MOST_CENTS ? cents : typed;
}

/** Rings up an open price. Digits fill it from the cents upward. */
export function KeypadPanel({ onAddCustomProduct }: { readonly onAddCustomProduct: (amount: number) => void }) {
  const { isSplit } = useLayout();
  const [cents, setCents] = useState(0);

  function add() {
    onAddCustomProduct(cents / 100);
    setCents(0);
  }

  return (
    <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={[styles.page, isSplit && styles.low]}>
      <Panel
        title="Keypad"
        dense={!isSplit}
        actions={
          <Money plain amount={cents / 100} variant="display" tone={cents ? 'default' : 'muted'} role="status" />
        }
        style={styles.panel}
      >
        <Keypad
          extraKey="C"
          compact={!isSplit}
          onKey={(key) => setCents((held) => withKey(held, key))}
          onBackspace={() => setCents((held) => Math.floor(held / 10))}
        />
        <Button label="+ Add to Cart" large={isSplit} disabled={cents === 0} onPress={add} />
      </Panel>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { paddingHorizontal: space.lg, paddingBottom: space.sm },
  low: { paddingTop: space.lg },
  panel: { width: '100%', maxWidth: sizes.form, alignSelf: 'center' },
});
