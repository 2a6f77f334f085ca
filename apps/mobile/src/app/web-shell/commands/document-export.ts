import { asRecord } from '@brivel/core/values';
import { device } from '@brivel/device';

const MAX_CONTENT_CHARACTERS = 5_000_000;
/** The name becomes a file's, so nothing but these two reports' names may pass. */
const REPORT_NAME = /^(dav2i-store-\d+-ticket-\d+|custom-item-transactions-\d+-\d{4}-\d{2}-\d{2})$/;

/** Prints a report of the web register, or saves it as a CSV file. */
export async function exportNativeDocument(request: unknown): Promise<void> {
  const { format, filename, content } = asRecord(request);
  const isKnownReport = typeof filename === 'string' && REPORT_NAME.test(filename);
  const isContent = typeof content === 'string' && content.length <= MAX_CONTENT_CHARACTERS;
  if ((format !== 'print' && format !== 'csv') || !isKnownReport || !isContent) {
    throw new Error('Invalid report export.');
  }

  const { documents } = device;
  if (format === 'print') {
    if (!documents.printHtml) throw new Error('Update the app to enable PDF printing.');
    return documents.printHtml(content, filename);
  }
  if (!documents.saveCsv) throw new Error('Update the app to enable CSV exports.');
  return documents.saveCsv(content, `${filename}.csv`);
}
