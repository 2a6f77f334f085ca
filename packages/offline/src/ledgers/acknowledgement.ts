/** Raise it with every change of the texts below: each cashier is then asked again. */
export const OFFLINE_ACKNOWLEDGEMENT_VERSION = 1;

export const RESTAURANT_OFFLINE_ACKNOWLEDGEMENT =
  'Orders and collected cash will be saved on this device and synchronized when connectivity returns. Do not uninstall Brivel or clear its data while work is pending. Offline activation will be emailed to Brivel administration when connectivity returns.';

export const CANNABIS_OFFLINE_ACKNOWLEDGEMENT =
  'Cash will be collected before RLD validation. Patient balance and inventory information may be incomplete while offline, including sales on other devices. RLD may reject the sale after reconnection. Rejection requires review and will not automatically refund or erase the sale. Offline activation and RLD issues will be emailed to Brivel administration when connectivity returns.';
