import type { PrinterProtocol } from '@brivel/receipts';

export type PrintTemplateKind = 'LABEL' | 'RECEIPT';
export type PrintTemplateRenderer = 'legacy-v1' | 'structured-v1';

/** What a printer prints. Profiles are compared as JSON text, so the order in which fields are set counts. */
export interface PrinterProfile {
  readonly protocol: 'zpl' | PrinterProtocol | 'airprint';
  readonly dpi: number;
  readonly widthDots: number;
  readonly heightDots: number;
  /** Labels only. */
  readonly orientation?: 'portrait' | 'landscape';
  /** Receipts only. */
  readonly paperWidthMm?: number;
  /** Receipts only. */
  readonly paperWidthChars?: number;
  readonly supportsRaster: boolean;
}

export interface TemplatePrinterTarget {
  readonly profile: PrinterProfile;
  /** Names the way to the printer. */
  readonly targetKey: string;
  /** Receipts only: the printer is reached through a Star connection. */
  readonly starSdk?: boolean;
}

/** The approved revision that a station prints with. */
export interface PrintTemplateContext {
  readonly setup: { readonly id: string };
  readonly revision: {
    readonly id: string;
    readonly checksum: string;
    readonly snapshot: {
      readonly renderer: PrintTemplateRenderer;
      readonly transport?: { readonly targetKey: string };
    };
  };
  readonly assets: readonly { readonly pngSha256: string }[];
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
