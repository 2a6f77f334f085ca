/** A file as the picker gives it; `nativeDocumentPicker` checks it. */
export interface PickedFile {
  readonly filename?: string;
  readonly mimeType?: string;
  /** The content as a base64 data URL. */
  readonly data?: string;
  /** The file's address on the device. */
  readonly uri?: string;
  /** Bytes. */
  readonly size?: number;
}

export interface PickDocumentOptions {
  readonly maxBytes?: number;
  readonly mimeTypes?: readonly string[];
}

/**
 * Pickers, the private print cache and documents that leave the app. An operation that the device lacks is missing.
 * A picker fails with the `code` "E_DOCUMENT_CANCELLED" when the person backs out.
 */
export interface Documents {
  readonly takePhoto?: () => Promise<PickedFile>;
  readonly pickLogoImage?: () => Promise<PickedFile | null>;
  readonly pickDocument?: () => Promise<PickedFile | null>;
  readonly pickDocumentWithOptions?: (options: PickDocumentOptions) => Promise<PickedFile | null>;
  /** A key is 64 hexadecimal digits; a text may be millions of characters long. */
  readonly readPrintCache?: (key: string) => Promise<string | null>;
  /** True once the text would outlast a restart. */
  readonly writePrintCache?: (key: string, text: string) => Promise<boolean>;
  readonly printHtml?: (html: string, jobName: string) => Promise<void>;
  /** `filename` has its ending already. */
  readonly saveCsv?: (text: string, filename: string) => Promise<void>;
}
