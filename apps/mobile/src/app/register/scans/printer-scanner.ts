import type { Stop } from '@brivel/device';
import { startScannerReconnectSupervisor } from '@brivel/peripherals';
import {
  loadPrinterHostedScannerEnabled,
  loadReceiptNetworkModel,
  loadTcpConfig,
  startStarLanBarcodeScanner,
  subscribePrinterSettingsChanged,
} from '@brivel/printing';

function superviseScanner(onScan: (text: string) => void): Stop {
  let isStopped = false;
  const stop = startScannerReconnectSupervisor({
    async connect(onCommunicationError) {
      const [isOn, model, address] = await Promise.all([
        loadPrinterHostedScannerEnabled(),
        loadReceiptNetworkModel(),
        loadTcpConfig(),
      ]);
      if (isStopped || !isOn || model !== 'mC-Print3' || !address) return null;
      return startStarLanBarcodeScanner(address.host, {
        onScan: (text) => isStopped || onScan(text),
        onCommunicationError,
      });
    },
  });
  return () => {
    isStopped = true;
    stop();
  };
}

/** The scanner that is plugged into the receipt printer. Every change of the printer settings connects anew. */
export function listenToPrinterScanner(onScan: (text: string) => void): Stop {
  let stop = superviseScanner(onScan);
  const unsubscribe = subscribePrinterSettingsChanged(() => {
    stop();
    stop = superviseScanner(onScan);
  });
  return () => {
    unsubscribe();
    stop();
  };
}
