import type {
  PrintAsset,
  PrinterProfile,
  PrintRevision,
  PrintSetup,
  PrintTemplateKind,
  PrintTemplateRenderer,
} from '@brivel/api';
import type { PrinterProtocol } from '@brivel/receipts';

export type {
  PrintAsset,
  PrintBox,
  PrinterProfile,
  PrintRevision,
  PrintSetup,
  PrintSnapshot,
  PrintTemplateBlock,
  PrintTemplateKind,
  PrintTemplateRenderer,
  PrintTemplateSummary,
} from '@brivel/api';

export interface TemplatePrinterTarget {
  readonly profile: PrinterProfile;
  /** Names the way to the printer. */
  readonly targetKey: string;
  /** Receipts only: the printer is reached through a Star connection. */
  readonly starSdk?: boolean;
}

/** The approved revision that a station prints with. */
export interface PrintTemplateContext {
  readonly setup: PrintSetup;
  readonly revision: PrintRevision;
  /** The logo that the snapshot names, if it names one. */
  readonly assets: readonly PrintAsset[];
}

/** Whose template is asked for. */
export interface PrintTemplateScope {
  readonly tenant: string;
  /** The login identity. */
  readonly session: string;
  readonly storeId: number;
  readonly stationId: number;
  readonly kind: PrintTemplateKind;
}

/** The proof carried with every templated print. Two are the same when their JSON texts are. */
export interface PrintTemplateProvenance {
  readonly setupId: string;
  readonly revisionId: string;
  readonly checksum: string;
  readonly renderer: PrintTemplateRenderer;
  readonly assetHashes: readonly string[];
}

export type RenderedPrintTemplate = { readonly provenance: PrintTemplateProvenance } & (
  | { readonly kind: 'zpl'; readonly zpl: string }
  | { readonly kind: 'bytes'; readonly bytes: Uint8Array; readonly protocol: PrinterProtocol }
  | { readonly kind: 'html'; readonly html: string }
);
