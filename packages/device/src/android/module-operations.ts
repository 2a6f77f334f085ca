import type { Documents, PickedFile } from '../documents/documents.types';
import { isRecord } from '../unknown';
import { nativeOperation } from './native-modules';

const text = (value: unknown) => (typeof value === 'string' ? value : undefined);

function readPickedFile(answer: unknown): PickedFile {
  const { filename, mimeType, data, uri, size } = isRecord(answer) ? answer : {};
  const file = { filename: text(filename), mimeType: text(mimeType), data: text(data), uri: text(uri) };
  return { ...file, size: typeof size === 'number' ? size : undefined };
}

/** The operation with its answer read, or nothing where the build lacks it. */
function operation<Answer>(moduleName: string, name: string, read: (answer: unknown) => Answer) {
  const call = nativeOperation(moduleName, name);
  return call ? async (...args: unknown[]) => read(await call(...args)) : undefined;
}

const PICKER = 'BrivelDocumentPicker';
const isTrue = (answer: unknown) => answer === true;
const nothing = () => undefined;

export const documents: Documents = {
  takePhoto: operation(PICKER, 'takePhoto', readPickedFile),
  pickLogoImage: operation(PICKER, 'pickLogoImage', readPickedFile),
  pickDocument: operation(PICKER, 'pickDocument', readPickedFile),
  pickDocumentWithOptions: operation(PICKER, 'pickDocumentWithOptions', readPickedFile),
  readPrintCache: operation(PICKER, 'readPrintCache', (answer) => text(answer) ?? null),
  writePrintCache: operation(PICKER, 'writePrintCache', isTrue),
  printHtml: operation('BrivelSchedulePrint', 'printHtml', nothing),
  saveCsv: operation('BrivelSchedulePrint', 'saveCsv', nothing),
};

export const deviceInfoOperations = {
  openStripeDeviceSettings: operation('BrivelDeviceInfo', 'openStripeDeviceSettings', isTrue),
  waitForWebViewVisualState: operation('BrivelDeviceInfo', 'waitForWebViewVisualState', nothing),
};
