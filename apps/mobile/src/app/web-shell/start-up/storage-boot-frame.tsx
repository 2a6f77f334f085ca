import { useOfflineDbStatus } from '@brivel/offline';
import { Button, Card, IconTile, space, Text, WebShellLoading } from '@brivel/ui';
import { useLayoutEffect, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAndroidStartupFrame } from './startup-frame';

/** Pauses what is below it until the orders and payments saved on this device have been verified. */
export function NativeStorageBootFrame({ children }: { readonly children?: ReactNode }) {
  const { ready, status, retry } = useOfflineDbStatus();
  const frame = useAndroidStartupFrame();
  useLayoutEffect(() => frame?.setStorageStatus(status), [frame, status]);

  return (
    <View style={styles.fill}>
      <View style={styles.fill} aria-hidden={!ready || undefined}>
        {children}
      </View>
      {!ready && status === 'opening' && !frame && <WebShellLoading document safeArea />}
      {!ready && status === 'failed' && (
        <View style={styles.scrim}>
          <View role="alert" style={styles.card}>
            <Card>
              <IconTile name="warning" tone="danger" />
              <Text variant="title">Device storage needs attention</Text>
              <Text>
                Brivel could not verify saved orders and payments on this device. Sales are paused to protect pending
                work. Keep the app installed and its data intact. If this device is out of space, free some, then retry.
              </Text>
              <Button large label="Retry device preparation" onPress={retry} />
            </Card>
          </View>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  scrim: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    padding: space.lg,
    backgroundColor: 'rgba(6, 10, 15, 0.7)',
  },
  card: { width: '100%', maxWidth: 480 },
});
