/*
 * Draws what the device lays over the page while a card payment or a camera scan is open. Each
 * layer reads its own store and renders nothing without a request, so the stores decide when a
 * layer opens and closes. Presses, scans and camera errors go straight back to the store's
 * methods.
 */
import { useStore } from '@brivel/core';
import { BarcodeScannerView } from '@brivel/peripherals/views';
import { BusyOverlay, Button, Overlay, Row, space, Text, useInsets } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';
import { StripeCardReaderModal } from '../../payments';
import type { CameraScans } from '../commands/camera-scans';
import type { TerminalPayments } from '../commands/terminal-payments';

export function NativeTerminalBridge({ payments }: { readonly payments: TerminalPayments }) {
  const { request, sheet } = useStore(payments, (state) => state);
  if (!request) return null;
  // The request is there before its sheet is, and the overlay fills that gap.
  if (!sheet) return <BusyOverlay visible title="Preparing Stripe Terminal..." />;
  // The key gives each request a fresh modal, so no state of the previous payment carries over.
  return <StripeCardReaderModal key={request.requestId} visible {...sheet} />;
}

export function NativeScanBridge({ camera }: { readonly camera: CameraScans }) {
  const { request } = useStore(camera, (state) => state);
  const { top, bottom } = useInsets();
  // This return stands below both hooks because React needs the same hooks on every render.
  if (!request) return null;
  return (
    <Overlay aria-label={request.title} onClose={camera.cancel}>
      <View style={[styles.layer, { paddingTop: top, paddingBottom: bottom }]}>
        <Row style={styles.header}>
          <Text variant="heading" numberOfLines={2} style={styles.title}>
            {request.title}
          </Text>
          <Button variant="secondary" label="Close" onPress={camera.cancel} />
        </Row>
        <BarcodeScannerView key={request.requestId} active onScan={camera.accept} onError={camera.fail} />
      </View>
    </Overlay>
  );
}

const styles = StyleSheet.create({
  layer: { flex: 1, backgroundColor: '#000000' },
  header: { padding: space.lg },
  title: { flex: 1, color: '#FFFFFF' },
});
