// Zebra's own printer library is reached only from iOS, so nothing in this app calls these.

export const BrivelZebraLinkOs = null;

export const IOS_BLUETOOTH_DENIED_MESSAGE =
  'Bluetooth is off for Brivel. Allow Bluetooth in Settings → Privacy & Security → Bluetooth, then try again.';
export const IOS_BLUETOOTH_UNAVAILABLE_MESSAGE = 'Turn on Bluetooth on this iPad or iPhone, then try again.';

export const requestIosBluetoothPrintPermission = async (): Promise<'granted'> => 'granted';

export const printZplWithZebraLinkOs: (zpl: string, target: { readonly type: string }) => Promise<void> = () =>
  Promise.reject(new Error('Zebra Link-OS native module is not available on this platform.'));
