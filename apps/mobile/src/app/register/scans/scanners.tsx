import { tell, useAppForeground, usePrinterSessionScope, useStore } from '@brivel/core';
import { BARCODE_SCAN_EVENT, device } from '@brivel/device';
import { BarcodeScannerView } from '@brivel/peripherals/views';
import { Button, Sheet } from '@brivel/ui';
import { useEffect } from 'react';
import { StyleSheet } from 'react-native';
import type { OfSale } from '../sale-screen/sale-screen-flow';
import { listenToPrinterScanner } from './printer-scanner';

/** The register listens only while it is in front, since other screens have their own use for a scan. */
export function Scanners({ sale }: OfSale) {
  const isFocused = useStore(sale, (state) => state.isFocused);
  return isFocused && <ListeningScanners sale={sale} />;
}

function ListeningScanners({ sale: { scans } }: OfSale) {
  const cameraOpen = useStore(scans, (state) => state.cameraOpen);
  const isInForeground = useAppForeground();
  const printerScope = usePrinterSessionScope();

  useEffect(
    () =>
      device.events.subscribe(BARCODE_SCAN_EVENT, (text) => typeof text === 'string' && void scans.handleScan(text)),
    [scans],
  );
  useEffect(
    () => (isInForeground && printerScope ? listenToPrinterScanner((text) => void scans.handleScan(text)) : undefined),
    [scans, isInForeground, printerScope],
  );

  return (
    <Sheet
      visible={cameraOpen}
      title="Scan QR code or barcode"
      width="full"
      scroll={false}
      onClose={scans.closeCamera}
      closeLabel={null}
      footer={<Button large variant="secondary" label="Cancel" onPress={scans.closeCamera} />}
    >
      <BarcodeScannerView
        onScan={({ barcode }) => void scans.handleScan(barcode)}
        onError={(message) => void tell('Scanner unavailable', message)}
        style={styles.camera}
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({ camera: { flex: 1, borderRadius: 16, overflow: 'hidden' } });
