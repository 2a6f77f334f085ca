import { asRecord, isRecord, numberOr, recordsIn, textOf } from '@brivel/core/values';
import type { PrinterProtocol, ReceiptLayoutV1 } from '@brivel/receipts';
import type { LabelStockProfile } from '@brivel/records';

export type PrintTemplateKind = 'LABEL' | 'RECEIPT';
/** For labels, "legacy-v1" prints what the label builders make, and "structured-v1" adds the logo and the blocks. */
export type PrintTemplateRenderer = 'legacy-v1' | 'structured-v1';

/** What a printer prints. Profiles are hashed as JSON text, so the order in which fields are set counts. */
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
  readonly model?: string;
}

/** In printer dots, from the top left corner of the printable area. */
export interface PrintBox {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface PrintTemplateBlock extends PrintBox {
  readonly id: string;
  readonly type: 'text' | 'field' | 'barcode' | 'qr' | 'separator';
  /** The name of a value of the label or the sale, printed in place of `text`. */
  readonly field?: string;
  readonly text?: string;
  readonly fontSize?: number;
}

/** A captured or edited setup. It is hashed as JSON text, so it is passed on with its fields in their order. */
export interface PrintSnapshot {
  readonly version: number;
  readonly kind: PrintTemplateKind;
  readonly renderer: PrintTemplateRenderer;
  readonly bindings: string;
  readonly profile: PrinterProfile;
  readonly transport?: { readonly targetKey: string };
  readonly label?: {
    readonly labelSize: string;
    readonly labelTextSize: string;
    readonly stockProfile?: LabelStockProfile;
    /** The tenant whose label rules apply. */
    readonly tenantCompatibility: string;
    /** The print types that it may print. */
    readonly modes: readonly string[];
  };
  readonly receiptLayout?: ReceiptLayoutV1;
  readonly logo?: PrintBox & { readonly assetId: string };
  readonly blocks?: readonly PrintTemplateBlock[];
  readonly provenance: { readonly source: string; readonly verification: string };
}

export interface PrintAsset {
  readonly id: string;
  readonly width: number;
  readonly height: number;
  readonly converter: string;
  /** One bit a dot, each row filled up to whole bytes. */
  readonly monoHex: string;
  readonly monoSha256: string;
  readonly pngBase64: string;
  readonly pngSha256: string;
}

export interface PrintTemplateSummary {
  readonly id: string;
  readonly name: string;
  /** Holds the captured original, and is never edited or deleted. */
  readonly protectedBase: boolean;
  readonly headRevisionId: string;
  readonly version: number;
}

/** One for each store, station and kind. */
export interface PrintSetup {
  readonly id: string;
  readonly storeId: number;
  readonly stationId: number;
  readonly kind: string;
  readonly enrolled: boolean;
  readonly templatesEnabled: boolean;
  readonly activeRevisionId: string;
  readonly baseRevisionId: string;
  /** Every change names the version that it expects. */
  readonly version: number;
  readonly sourceFingerprint: string;
  readonly templates: readonly PrintTemplateSummary[];
}

export interface PrintRevision {
  readonly id: string;
  readonly templateId: string;
  /** Of `snapshotJson`. */
  readonly checksum: string;
  readonly profileHash: string;
  readonly snapshotJson: string;
  readonly snapshot: PrintSnapshot;
}

/** A person has seen the paper, and said that it is right. */
interface AcceptedOutput {
  readonly profileHash: string;
  readonly transportSucceeded: true;
  readonly physicalOutputAccepted: true;
}

export type PrintTestRequest = AcceptedOutput & { readonly revisionId: string };

export type PrintCaptureRequest = AcceptedOutput & {
  readonly storeId: number;
  readonly stationId: number;
  readonly kind: PrintTemplateKind;
  readonly requestKey: string;
  readonly sourceFingerprint: string;
  readonly snapshot: PrintSnapshot;
};

export type PrintTemplateRequest = {
  readonly name: string;
  readonly snapshot: PrintSnapshot;
  readonly expectedVersion?: number;
};

export type PrintActivationRequest = {
  readonly revisionId: string;
  readonly testId: string;
  readonly expectedVersion: number;
};

const UNREADABLE = 'The printing setup could not be read. Reconnect and try again.';

function idOf(reply: unknown): string {
  const id = textOf(asRecord(reply).id);
  if (!id) throw new Error(UNREADABLE);
  return id;
}

export function readPrintSetup(reply: unknown): PrintSetup {
  const setup = asRecord(reply);
  return {
    id: idOf(setup),
    storeId: numberOr(setup.storeId, 0),
    stationId: numberOr(setup.stationId, 0),
    kind: textOf(setup.kind),
    enrolled: setup.enrolled === true,
    templatesEnabled: setup.templatesEnabled === true,
    activeRevisionId: textOf(setup.activeRevisionId),
    baseRevisionId: textOf(setup.baseRevisionId),
    version: numberOr(setup.version, 0),
    sourceFingerprint: textOf(setup.sourceFingerprint),
    templates: recordsIn(setup.templates).map((template) => ({
      id: idOf(template),
      name: textOf(template.name),
      protectedBase: template.protectedBase === true,
      headRevisionId: textOf(template.headRevisionId),
      version: numberOr(template.version, 0),
    })),
  };
}

/** Nothing is no setups. No other reply may pass for that: it would switch a station's template off. */
export function readPrintSetups(reply: unknown = null): PrintSetup[] {
  if (reply === null) return [];
  if (!Array.isArray(reply)) throw new Error(UNREADABLE);
  return reply.map(readPrintSetup);
}

/** Rebuilding it would change its hash, so it is taken as it is; its rules are checked before every use. */
const isSnapshot = (value: unknown): value is PrintSnapshot => isRecord(value) && isRecord(value.profile);

export function readPrintRevision(reply: unknown): PrintRevision {
  const { templateId, checksum, profileHash, snapshotJson, snapshot } = asRecord(reply);
  if (!isSnapshot(snapshot)) throw new Error(UNREADABLE);
  return {
    id: idOf(reply),
    templateId: textOf(templateId),
    checksum: textOf(checksum),
    profileHash: textOf(profileHash),
    snapshotJson: textOf(snapshotJson),
    snapshot,
  };
}

export function readPrintSelection(reply: unknown): { setup: PrintSetup; revision: PrintRevision } {
  const { setup, revision } = asRecord(reply);
  return { setup: readPrintSetup(setup), revision: readPrintRevision(revision) };
}

export function readPrintAsset(reply: unknown): PrintAsset {
  const asset = asRecord(reply);
  return {
    id: idOf(asset),
    width: numberOr(asset.width, 0),
    height: numberOr(asset.height, 0),
    converter: textOf(asset.converter),
    monoHex: textOf(asset.monoHex),
    monoSha256: textOf(asset.monoSha256),
    pngBase64: textOf(asset.pngBase64),
    pngSha256: textOf(asset.pngSha256),
  };
}

export const readPrintTest = (reply: unknown): { id: string } => ({ id: idOf(reply) });
