import { useState, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useRunningFlow } from '../../common';
import { OpeningTillCard } from './opening-till-card';
import { createOpeningTillFlow, isTillGateOpen } from './opening-till-flow';

/** Holds the register back until the till is counted, where the store's policy asks for that. */
export function OpeningTillGate({ children }: { readonly children?: ReactNode }) {
  const [flow, state] = useRunningFlow(createOpeningTillFlow);
  const isOpen = isTillGateOpen(state);
  const [hasBeenReady, setHasBeenReady] = useState(isOpen);
  if (isOpen && !hasBeenReady) setHasBeenReady(true);

  return (
    <View style={styles.fill}>
      {/* Hidden, not removed: the ticket on the register must outlast a check that blocks. */}
      {hasBeenReady && (
        <View aria-hidden={!isOpen} style={isOpen ? styles.fill : styles.hidden}>
          {children}
        </View>
      )}
      {!isOpen && <OpeningTillCard flow={flow} state={state} />}
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 }, hidden: { display: 'none' } });
