import { CameraView as LibraryCamera, type BarcodeScanningResult, type BarcodeType } from 'expo-camera';
import { StyleSheet, View } from 'react-native';
import { infoModule } from '../android/hardware/modules';
import type { Camera, CameraFormat, CameraViewProps } from './camera.types';

const LIBRARY_NAMES: Record<CameraFormat, BarcodeType> = {
  'ean-13': 'ean13',
  'ean-8': 'ean8',
  'qr-code': 'qr',
  'code-128': 'code128',
  'code-39': 'code39',
  'upc-a': 'upc_a',
  'upc-e': 'upc_e',
  'pdf-417': 'pdf417',
};

function CameraView({ formats, active, onCodes, onError, style }: CameraViewProps) {
  function report({ type, raw, data }: BarcodeScanningResult): void {
    const format = formats.find((name) => LIBRARY_NAMES[name] === type);
    // `data` is made for display, and may lack a licence's control characters.
    if (format) onCodes([{ value: raw ?? data, format }]);
  }

  return (
    <View style={[styles.frame, style]}>
      {/* The library's own `active` does nothing on Android. */}
      {active && (
        <LibraryCamera
          facing="back"
          barcodeScannerSettings={{ barcodeTypes: formats.map((name) => LIBRARY_NAMES[name]) }}
          onBarcodeScanned={report}
          onMountError={({ message }) => onError?.(message)}
          style={StyleSheet.absoluteFill}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ frame: { overflow: 'hidden', backgroundColor: 'black' } });

export const camera: Camera = { hasBackCamera: () => infoModule.hasBackCamera(), CameraView };
