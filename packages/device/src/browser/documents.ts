import { documentCancelled } from '../documents/cancellation';
import type { Documents, PickDocumentOptions, PickedFile } from '../documents/documents.types';
import { MAX_DOCUMENT_BYTES } from '../documents/limits';

const UNREADABLE = 'The selected document could not be read.';
const PRINT_FRAME_ID = 'brivel-print';
/** A browser gives no word when it has finished with a download's address. */
const DOWNLOAD_MS = 60_000;

function chooseFile(mimeTypes: readonly string[], capture?: string): Promise<File> {
  const input = Object.assign(document.createElement('input'), {
    type: 'file',
    accept: mimeTypes.join(','),
    hidden: true,
  });
  if (capture) input.setAttribute('capture', capture);
  document.body.append(input);
  return new Promise<File>((resolve, reject) => {
    const answer = () => (input.files?.[0] ? resolve(input.files[0]) : reject(documentCancelled()));
    input.addEventListener('change', answer);
    input.addEventListener('cancel', answer);
    try {
      // Unlike `click`, it tells when the browser refuses because the tap lies too far back.
      input.showPicker();
    } catch (cause) {
      reject(new Error('The browser did not open the picker. Try again.', { cause }));
    }
  }).finally(() => input.remove());
}

const readAsDataUrl = (file: File) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onloadend = () =>
      typeof reader.result === 'string' ? resolve(reader.result) : reject(new Error(UNREADABLE));
    reader.readAsDataURL(file);
  });

async function pick(options: PickDocumentOptions, capture?: string): Promise<PickedFile> {
  const { mimeTypes = [], maxBytes = MAX_DOCUMENT_BYTES } = options;
  const file = await chooseFile(mimeTypes, capture);
  // A larger one is refused by its size or, as a video, uploaded from its address.
  const data = file.size <= maxBytes ? await readAsDataUrl(file) : undefined;
  return { filename: file.name, mimeType: file.type, size: file.size, data, uri: URL.createObjectURL(file) };
}

async function printHtml(html: string, jobName: string): Promise<void> {
  // Only now: some browsers go on reading the frame after `print` has returned.
  document.getElementById(PRINT_FRAME_ID)?.remove();
  const frame = Object.assign(document.createElement('iframe'), { id: PRINT_FRAME_ID, srcdoc: html, inert: true });
  // The document may come from the hosted page. It shares our origin so that we can print it, and so runs no script.
  frame.setAttribute('sandbox', 'allow-same-origin allow-modals');
  frame.style.cssText = 'position: fixed; width: 0; height: 0; border: 0';
  await new Promise((loaded) => {
    frame.addEventListener('load', loaded, { once: true });
    document.body.append(frame);
  });
  if (!frame.contentWindow) throw new Error('The document could not be printed.');

  // Browsers differ in which of the two titles names the job.
  const { title } = document;
  document.title = frame.contentWindow.document.title = jobName;
  try {
    frame.contentWindow.print();
  } finally {
    document.title = title;
  }
}

async function saveCsv(text: string, filename: string): Promise<void> {
  const href = URL.createObjectURL(new Blob([text], { type: 'text/csv;charset=utf-8' }));
  Object.assign(document.createElement('a'), { href, download: filename }).click();
  setTimeout(() => URL.revokeObjectURL(href), DOWNLOAD_MS);
}

export const pageDocuments: Documents = {
  takePhoto: () => pick({ mimeTypes: ['image/*'] }, 'environment'),
  pickLogoImage: () => pick({ mimeTypes: ['image/png', 'image/jpeg'] }),
  pickDocument: () => pick({}),
  pickDocumentWithOptions: (options) => pick(options),
  printHtml,
  saveCsv,
};

export async function readPageFile(
  address: string,
  fetchInPage: (url: string) => Promise<Response>,
): Promise<Uint8Array> {
  if (!address.startsWith('blob:')) throw new Error(UNREADABLE);
  try {
    return new Uint8Array(await (await fetchInPage(address)).arrayBuffer());
  } catch (cause) {
    throw new Error(UNREADABLE, { cause });
  }
}
