import { requireNativeModule } from 'expo';
import type {
  CustomerDisplayModule,
  DeviceInfoModule,
  KeyCaptureModule,
  PrinterModule,
  TcpModule,
  WebViewModule,
} from './modules.types';

export const printerModule = requireNativeModule<PrinterModule>('BrivelEscPosPrinter');
export const displayModule = requireNativeModule<CustomerDisplayModule>('BrivelCustomerDisplay');
export const keyModule = requireNativeModule<KeyCaptureModule>('BrivelKeyCapture');
export const infoModule = requireNativeModule<DeviceInfoModule>('BrivelDeviceInfo');
export const tcpModule = requireNativeModule<TcpModule>('BrivelTcp');
export const webViewModule = requireNativeModule<WebViewModule>('BrivelWebView');
