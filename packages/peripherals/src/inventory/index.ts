export {
  classifyNativeHardwareDevice,
  classifyUsbHardwareDevice,
  usbDeviceName,
  type HardwareClassification,
} from './classify';
export { getAndroidNativeHardwareInventory } from './hardware-inventory';
