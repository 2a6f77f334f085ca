import { loadReceiptNetworkModel, loadTcpConfig } from '@brivel/printing';

/** The address of the saved receipt printer, if that is a model which can host a scanner. */
export async function loadScannerPrinterHost(): Promise<string | null> {
  const [model, address] = await Promise.all([loadReceiptNetworkModel(), loadTcpConfig()]);
  return (model === 'mC-Print3' && address?.host) || null;
}
