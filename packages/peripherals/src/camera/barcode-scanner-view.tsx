/*
 * Shows what the scanner's state calls for: a wait, one of two refusals, or the camera with its
 * aiming frame. The scanner asks for access when the view mounts, and keeps the lock and the last
 * code. Frames go from the camera to the scanner, and a scan that it returns goes on to `onScan`.
 * The lock then comes back through the store, rests the camera and brings up the button.
 */
import { useStore } from '@brivel/core';
import { CameraView, type CameraCode } from '@brivel/device/camera';
import { BusyState, Button, EmptyState, makeStyles, space } from '@brivel/ui';
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';
import { toCameraFormat, type BarcodeFormat, type BarcodeScan } from './barcode-scan';
import { createCameraScanner } from './camera-scanner';

export interface BarcodeScannerViewProps {
  readonly onScan: (scan: BarcodeScan) => void;
  readonly onError?: (message: string) => void;
  /** While false the camera rests. */
  readonly active?: boolean;
  /**
   * Replaces the default list and doesn't add to it.
   */
  readonly formats?: readonly BarcodeFormat[];
  readonly style?: StyleProp<ViewStyle>;
}

const SHOP_FORMATS: readonly BarcodeFormat[] = ['ean-13', 'ean-8', 'qr', 'code-128', 'upc-a', 'upc-e'];

/** The back camera, filling its parent. It reports each code once, however long it stays in sight. */
export function BarcodeScannerView(props: BarcodeScannerViewProps) {
  const { onScan, onError, active = true, formats = SHOP_FORMATS, style } = props;
  const styles = useStyles();
  // Made once for each mounted view, since the lock and the last code must outlast a render.
  const [scanner] = useState(createCameraScanner);
  const { access, locked } = useStore(scanner, (state) => state);
  // Reaches the newest `onError`, so a parent that passes a new function on each render doesn't
  // make the effect close the scanner and ask for the camera again.
  const tellError = useEffectEvent((message: string) => onError?.(message));
  // What `open` returns is the cleanup: on unmount, a request still under way loses its effect and
  // the unlock timer is cleared.
  useEffect(() => scanner.open((message) => tellError(message)), [scanner]);

  function onCodes(codes: readonly CameraCode[]): void {
    // While inactive the scanner isn't even asked, so a late frame can neither lock it nor use up
    // a code.
    const scan = active ? scanner.see(codes) : null;
    if (scan) onScan(scan);
  }

  return (
    <View style={[styles.area, style]}>
      {access === 'asking' && <BusyState message="Requesting camera access..." />}
      {access === 'denied' && (
        <EmptyState
          icon="camera"
          tone="warning"
          title="Camera permission denied"
          message="Enable camera access in Settings to scan barcodes"
        />
      )}
      {access === 'no-camera' && <EmptyState icon="camera" title="No back camera found" />}
      {access === 'ready' && (
        <>
          <CameraView
            formats={formats.map(toCameraFormat)}
            active={active && !locked}
            onCodes={onCodes}
            onError={onError}
            style={StyleSheet.absoluteFill}
          />
          <View style={[StyleSheet.absoluteFill, styles.centered]}>
            <View style={[styles.aim, locked && styles.hit]} />
          </View>
          {locked && <Button label="Tap to scan again" onPress={scanner.scanAgain} style={styles.again} />}
        </>
      )}
    </View>
  );
}

/**
 * The area clips the aim's wide shadow, and the layer that centres the aim lets touches through.
 */
const useStyles = makeStyles((theme) => ({
  area: { flex: 1, overflow: 'hidden', backgroundColor: theme.surface },
  centered: { alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  // White in a dimmed surround, whatever the theme: it lies on the camera's picture.
  aim: {
    width: 260,
    height: 160,
    borderRadius: 16,
    borderWidth: 3,
    borderColor: '#ffffff',
    boxShadow: '0 0 0 2000px rgba(0, 0, 0, 0.4)',
  },
  hit: { borderColor: theme.success },
  again: { position: 'absolute', bottom: space.xl, alignSelf: 'center' },
}));
