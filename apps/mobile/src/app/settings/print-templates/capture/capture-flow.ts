/*
 * Takes a device's present print setup through a capture: read it, have the measures typed in,
 * print a test, ask about the result, read it again, then send it. The reading waits in the store
 * between the first two steps and is dropped on cancel or success. `run` wraps both long
 * operations, and `isCurrent` is asked after waits so that a late result isn't applied.
 */
import { brivelApi } from '@brivel/api';
import { createStore, getActiveCashierSession } from '@brivel/core';
import { printTemplateHash, type PrintTemplateContext, type PrintTemplateKind } from '@brivel/printing';
import { askAboutOriginalPrint } from '../questions';
import type { TemplateWorkspace } from '../template-workspace';
import { printTemplateTest } from '../test-print';
import { readSnapshot, SESSION_CHANGED, type CaptureReading } from './read-snapshot';

export interface CaptureInputs extends Pick<TemplateWorkspace, 'run' | 'isCurrent'> {
  readonly kind: PrintTemplateKind;
  readonly storeId: number | null;
  readonly onCaptured: () => Promise<void>;
}

/** The manager types them in, as proof of having checked the printer. */
export const CONFIRMED_MEASURES = ['widthDots', 'heightDots', 'dpi'] as const;
export type Measure = (typeof CONFIRMED_MEASURES)[number];

interface CaptureState {
  /**
   * Null before a reading, after cancelling and after a successful capture.
   */
  readonly review: CaptureReading | null;
  readonly typed: Readonly<Record<Measure, string>>;
}

const NOTHING_TYPED = { widthDots: '', heightDots: '', dpi: '' };
const PENDING = 'pending-capture';

/** What the service would make of the capture, so that the test prints exactly that. */
function pendingContext({ snapshot, storeId, stationId }: CaptureReading): PrintTemplateContext {
  // Turned into text once: the checksum is taken from this text, and the second reading is later
  // compared with it.
  const snapshotJson = JSON.stringify(snapshot);
  const checksum = printTemplateHash(snapshotJson);
  const profileHash = printTemplateHash(JSON.stringify(snapshot.profile));
  return {
    setup: {
      id: PENDING,
      storeId,
      stationId,
      kind: snapshot.kind,
      enrolled: false,
      templatesEnabled: false,
      activeRevisionId: PENDING,
      baseRevisionId: PENDING,
      version: 0,
      sourceFingerprint: checksum,
      templates: [],
    },
    revision: { id: PENDING, templateId: PENDING, checksum, profileHash, snapshotJson, snapshot },
    assets: [],
  };
}

export function createCaptureFlow({ kind, storeId, run, isCurrent, onCaptured }: CaptureInputs) {
  const store = createStore<CaptureState>({ review: null, typed: NOTHING_TYPED });

  async function capture(): Promise<void> {
    const { review, typed } = store.getState();
    // A different session object counts as a change, even if its contents are equal.
    if (!review || getActiveCashierSession() !== review.session) throw new Error(SESSION_CHANGED);
    const { snapshot, stationId } = review;
    // Compared as numbers: "203" and "203.0" both match a DPI of 203, "300" doesn't. An empty
    // field counts as 0.
    if (CONFIRMED_MEASURES.some((measure) => Number(typed[measure]) !== snapshot.profile[measure])) {
      throw new Error('Reviewed dimensions differ from the supported profile. Resolve printer setup before capturing.');
    }

    const pending = pendingContext(review);
    // If this rejects, the question is never asked and nothing is sent, which is what lets
    // `transportSucceeded` be true below.
    await printTemplateTest(pending);
    // Answering no keeps the reading and the typed measures, so the test can be repeated.
    if (!isCurrent() || !(await askAboutOriginalPrint())) return;

    // Printing and answering take time in which settings may change, so the setup is read afresh
    // before it is sent.
    const again = await readSnapshot(kind, storeId);
    if (!isCurrent()) return;
    if (again.session !== review.session || JSON.stringify(again.snapshot) !== pending.revision.snapshotJson) {
      throw new Error('Printer settings changed during review. Read the current setup again.');
    }
    // The key has no time or checksum in it: capturing the same store, station and kind again
    // sends the same key.
    await brivelApi.printing.capture({
      storeId: review.storeId,
      stationId,
      kind,
      requestKey: `store:${review.storeId}:station:${stationId}:${kind}`,
      sourceFingerprint: pending.revision.checksum,
      snapshot,
      transportSucceeded: true,
      physicalOutputAccepted: true,
      profileHash: pending.revision.profileHash,
    });
    // By now the capture has been sent; this only keeps the local state from being touched.
    if (!isCurrent()) return;
    store.setState({ review: null });
    await onCaptured();
  }

  return {
    ...store,
    read: () =>
      run(async () => {
        const review = await readSnapshot(kind, storeId);
        // Clears the measures too, so that figures typed for an earlier reading can't confirm this
        // one.
        if (isCurrent()) store.setState({ review, typed: NOTHING_TYPED });
      }),
    type: (measure: Measure, text: string) => store.setState({ typed: { ...store.getState().typed, [measure]: text } }),
    capture: () => run(capture),
    cancel: () => store.setState({ review: null }),
  };
}
