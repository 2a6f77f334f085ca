import { createWriteChain, NATIVE_PRINT_BUILD_INFO } from '@brivel/core';
import { asRecord, withoutAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';

export interface TracedPrintRequest {
  readonly kind: string;
  readonly rendered?: unknown;
  readonly webBuildId?: unknown;
}

/** Where the content of a print came from. */
export type PrintRenderOrigin = typeof NATIVE_PRINT_BUILD_INFO & {
  readonly category: 'label' | 'receipt';
  readonly renderer: 'hosted-web' | 'bundled-native-fallback';
  readonly webBuildId: string;
  readonly requestId: string;
  readonly kind: string;
  readonly transportExecutor: 'native';
  readonly printerPath: 'receipt-adapter' | 'label-adapter' | 'star-sdk';
  readonly phase: 'attempt' | 'result';
  readonly ok?: boolean;
  readonly timestamp: string;
};

/** Records the outcome. It answers nothing for a print that is not traced. */
export type PrintTraceRecorder = (ok?: boolean) => PrintRenderOrigin | undefined;
export type BeginPrintRenderingTrace = (request: TracedPrintRequest, requestId: string) => PrintTraceRecorder;

interface TracedKind {
  readonly category: PrintRenderOrigin['category'];
  /** When the hosted page counts as the one that rendered it. */
  readonly hosted: 'always' | 'with a document' | 'never';
}

const TRACED_KINDS = new Map<string, TracedKind>([
  ['label_job', { category: 'label', hosted: 'with a document' }],
  ['label_zpl', { category: 'label', hosted: 'always' }],
  ['plain_text_label', { category: 'label', hosted: 'never' }],
  ['restaurant_cart_line_label', { category: 'label', hosted: 'never' }],
  ['customer_receipt', { category: 'receipt', hosted: 'with a document' }],
  ['rendered_receipt', { category: 'receipt', hosted: 'always' }],
  ['plain_text_receipt', { category: 'receipt', hosted: 'always' }],
  ['kitchen_ticket', { category: 'receipt', hosted: 'always' }],
]);

const NOT_TRACED: PrintTraceRecorder = () => undefined;

/** Traces only the first print of each origin since the app started. */
export function createPrintRenderTrace(): BeginPrintRenderingTrace {
  const seenOrigins = new Set<string>();
  const inTurn = createWriteChain();

  function keep(origin: PrintRenderOrigin): PrintRenderOrigin {
    const text = JSON.stringify(origin);
    device.log.info('[BrivelPrint][render-origin]', origin);
    // The record is only an aid to support, and the log has it too.
    inTurn(() => device.storage.setItem(`brivel_first_print_origin_${origin.category}`, text)).catch(() => undefined);
    return origin;
  }

  return ({ kind, rendered, ...request }, requestId) => {
    const traced = TRACED_KINDS.get(kind);
    if (!traced) return NOT_TRACED;
    const { category, hosted } = traced;
    const isHosted = hosted === 'always' || (hosted === 'with a document' && Boolean(rendered));
    const renderer = isHosted ? 'hosted-web' : 'bundled-native-fallback';
    const webBuildId = typeof request.webBuildId === 'string' ? request.webBuildId.slice(0, 128) : 'not-reported';

    const originKey = JSON.stringify([category, webBuildId, renderer]);
    if (seenOrigins.has(originKey)) return NOT_TRACED;
    seenOrigins.add(originKey);

    const labelPath = kind === 'label_job' && asRecord(rendered).star ? 'star-sdk' : 'label-adapter';
    const record = (phase: PrintRenderOrigin['phase'], ok?: boolean) =>
      keep(
        withoutAbsent<PrintRenderOrigin>({
          category,
          renderer,
          webBuildId,
          requestId,
          kind,
          transportExecutor: 'native',
          printerPath: category === 'receipt' ? 'receipt-adapter' : labelPath,
          ...NATIVE_PRINT_BUILD_INFO,
          phase,
          ok,
          timestamp: new Date(device.clock.now()).toISOString(),
        }),
      );
    record('attempt');
    return (ok) => record('result', ok);
  };
}

export const beginPrintRenderingTrace = createPrintRenderTrace();
