// AirPrint and MFi Bluetooth printers are reached only from iOS. Settings and jobs may still name them.

export const hasIosBluetoothPrinter = (): boolean => false;

/** No caller in the app. */
export const listIosBluetoothPrinters = async (): Promise<never[]> => [];

/** No caller in the app. */
export const printRawViaIosBluetooth: (bytes: Uint8Array, name?: string) => Promise<void> = () =>
  Promise.reject(new Error('iOS Bluetooth printing is not available in this build (MFi module missing).'));

const refuseAirPrint = () => Promise.reject(new Error('AirPrint native module is not available on this platform.'));

/** No caller in the app. */
export const printHtmlWithAirPrint: (html: string, jobName?: string) => Promise<void> = refuseAirPrint;
/** No caller in the app. */
export const printPlainTextWithAirPrint: (text: string, jobName?: string) => Promise<void> = refuseAirPrint;
