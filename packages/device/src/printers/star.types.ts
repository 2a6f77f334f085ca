/** One style or action of a Star document. A style holds until another changes it. */
export type StarOperation =
  | { readonly type: 'internationalCharacter'; readonly value: 'usa' }
  | { readonly type: 'characterSpace'; readonly value: number }
  | { readonly type: 'align'; readonly value: 'left' | 'center' | 'right' }
  | { readonly type: 'size'; readonly width: number; readonly height: number }
  | { readonly type: 'bold'; readonly value: boolean }
  | { readonly type: 'text'; readonly value: string }
  /** Model 2, error correction level M. */
  | { readonly type: 'qr'; readonly value: string; readonly cellSize: number }
  /** Code 128 with its readable text; `dots` is a bar's width, `height` is in millimetres. */
  | { readonly type: 'barcode'; readonly value: string; readonly dots: number; readonly height: number }
  | { readonly type: 'feed'; readonly lines: number }
  /** A partial cut. */
  | { readonly type: 'cut' };

export interface StarDocument {
  readonly printableAreaMm?: number;
  /** Absent in a document that only opens the drawer. */
  readonly operations?: readonly StarOperation[];
  /** The drawer opens after the last operation. */
  readonly openDrawer?: boolean;
}

export interface StarSpoolJobSettings {
  readonly isRetryEnabled: boolean;
  readonly timeoutSeconds: number;
  readonly note: string;
}

export interface StarPrinterStatus {
  readonly coverOpen: boolean;
  readonly paperEmpty: boolean;
  readonly hasError: boolean;
}

/** What the scanner that hangs on the printer reports while the connection is open. */
export interface StarInputDeviceDelegate {
  onDataReceived?(bytes: readonly number[]): void;
  onConnected?(): void;
  onDisconnected?(): void;
  onCommunicationError?(error: unknown): void;
}

/**
 * One Star printer on the network. A lost connection fails as "StarIO10InvalidOperationError" with "Not opened.";
 * a printer that can't spool fails a spooled job as "StarIO10UnsupportedModelError" or with the `errorCode` 3000.
 */
export interface StarPrinter {
  /** Milliseconds, each read when its call is made. */
  openTimeout: number;
  printTimeout: number;
  getStatusTimeout: number;
  /** Known once opened, where the printer tells. */
  readonly information: { readonly model?: string; readonly emulation?: string } | undefined;
  readonly inputDeviceDelegate: StarInputDeviceDelegate;
  open(): Promise<void>;
  close(): Promise<void>;
  /** Releases the printer for good, open or not. */
  dispose(): Promise<void>;
  /** Prints a text of `buildCommand`. With `spool` it answers the spooler's job id. */
  print(command: string, spool?: StarSpoolJobSettings): Promise<number | undefined>;
  printRawData(bytes: readonly number[] | Uint8Array): Promise<void>;
  getStatus(): Promise<StarPrinterStatus>;
}

export interface StarPrinters {
  /** The printer at this address on the LAN, which never switches to another interface. Nothing is opened yet. */
  createPrinter(host: string): StarPrinter;
  /** The document as a command text, which only `print` reads. */
  buildCommand(document: StarDocument): Promise<string>;
}
