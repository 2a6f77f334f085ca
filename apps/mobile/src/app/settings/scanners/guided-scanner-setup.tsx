import { useAppForeground, usePrinterSessionScope } from '@brivel/core';
import { Notice, Stack } from '@brivel/ui';
import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';
import { HardwareSetupWizard } from '../hardware-setup/hardware-setup-wizard';
import { ScanField } from './scan-field';
import { ScanResult } from './scan-result';
import type { ScannerSetupFlow, ScannerSetupState } from './scanner-setup-flow';

interface GuidedScannerSetupProps {
  readonly flow: ScannerSetupFlow;
  readonly state: ScannerSetupState;
  readonly onComplete: () => void;
}

export function GuidedScannerSetup({ flow, state, onComplete }: GuidedScannerSetupProps) {
  const isFocused = useIsFocused();
  const isInForeground = useAppForeground();
  const printerScope = usePrinterSessionScope();
  const isWanted = isFocused && isInForeground && state.guideVisible && state.connection === 'network';
  useEffect(
    () => (isWanted && printerScope ? flow.listenToPrinterScanner() : undefined),
    [flow, isWanted, printerScope],
  );

  const networkTest = (
    <Stack aria-live="polite">
      <Notice kind={state.lastScan ? 'success' : 'info'} message={state.status} />
      <ScanResult label="Last scan" value={state.lastScan || 'Waiting for a barcode…'} />
    </Stack>
  );
  // It takes the focus: left on the forward button, that would swallow the scan.
  const usbTest = (
    <Stack>
      <ScanField
        autoFocus
        label="Test scan"
        placeholder="Tap here, then scan"
        value={state.lastScan}
        onChangeText={flow.typeUsbScan}
        onSubmit={flow.submitUsbScan}
      />
      <ScanResult label="Last scan" value={state.lastScan || 'None'} />
    </Stack>
  );

  return (
    <HardwareSetupWizard
      visible={state.guideVisible}
      device="scanner"
      platform="android"
      initialConnection={state.connection}
      canComplete={state.canFinish}
      completionHint="Scan a barcode successfully to finish setup."
      onConnectionChange={flow.chooseConnection}
      onComplete={onComplete}
      onClose={flow.closeGuide}
      renderConfigure={(connection) => (
        <Notice message={connection === 'usb' ? 'Use USB HID keyboard mode with an Enter/CR suffix.' : state.status} />
      )}
      renderTest={(connection) => (connection === 'usb' ? usbTest : networkTest)}
    />
  );
}
