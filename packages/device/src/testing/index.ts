export { createMemorySecrets, createMemoryStorage } from './fakes';
export { testDevice, type TestDeviceState } from './test-device';
export { starCannotSpool, starNotOpened } from '../printers/star-errors';
export {
  createFakeCardReader,
  createFakeKeyedCard,
  DECLINED_CARD,
  type FakeCardReader,
  type FakeKeyedCard,
} from './fake-cards';
export {
  createFakeDocuments,
  createFakeLicenseScanner,
  createFakeSecondScreen,
  type FakeDocuments,
  type FakeLicenseScanner,
  type FakeSecondScreen,
} from './fake-facilities';
export { createFakePrinters, type FakePrinters } from './fake-printers';
export {
  createFakeStarPrinters,
  type FakeStarPrinter,
  type FakeStarPrinters,
  type StarCall,
} from './fake-star-printers';
export { FRAME_PAGE_SCRIPT } from './frame-page-script';
export { testCamera, testWebView } from './test-views';
